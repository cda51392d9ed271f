import { EventEmitter } from 'node:events';
import type { UserState } from '@/records/user';
import { isLoggedIn, sessionEvents } from '../data/login/sessions';
import { watchTime } from '../frame/deadlines';
import { Expiring } from '../frame/expiring';
import { Kind, afterCommit, userEvents, type Stored } from '../frame/store';
import { SECOND } from '../frame/time';

/** An app that reloads over a slow line is back by then. */
const RELOAD_TIME = 15 * SECOND;

/** The users who have chosen to rest, under their ids. The choice outlasts the app and the server. */
const resting = new Kind<Stored>('resting', { owners: ['id'] });
/**
 * Who is busy: the logins that said so, and until when each counts. It lies over that choice and ends with the app, so it
 * is not stored.
 */
const busy = new Map<string, Map<string, number>>();
/** The logins of each user's open push connections. */
const connections = new Map<string, readonly string[]>();
/** The logins whose connection has closed a moment ago, each with its user. */
const lately = new Expiring<true>(RELOAD_TIME);

/**
 * The user's state may be another now; the user has a new connection; the user's last connection has closed; the user
 * has entered or left a live room.
 */
export type PresenceEvent = 'changed' | 'connected' | 'gone' | 'moved';

export const presenceEvents = new EventEmitter<Record<PresenceEvent, [userId: string]>>();

// A rest ends with the last login, so that the next one starts with waiting. Logins also end on forgotten devices.
sessionEvents.on('ended', (userId) => isLoggedIn(userId) || resting.remove(userId));
userEvents.on('freed', (userId) => busy.delete(userId));

watchTime(() => {
  for (const [userId, logins] of busy)
    for (const [token, end] of logins) if (end <= Date.now()) reportNotBusy(userId, token);
});

export function isOnline(userId: string): boolean {
  return connections.has(userId);
}

/** Whether this login is connected, or its app may only be reloading. */
export function isLoginAtHand(userId: string, token: string): boolean {
  return !!connections.get(userId)?.includes(token) || !!lately.get(`${userId} ${token}`);
}

export function stateOf(userId: string): UserState {
  if (!isOnline(userId)) return '0';
  if (busy.has(userId)) return '2';
  return choiceOf(userId);
}

/** Whether the user has chosen to wait for offers or to rest, online and busy or not. */
export function choiceOf(userId: string): '1' | '3' {
  return resting.get(userId) ? '3' : '1';
}

/** Takes what a device reports. The "1" that ends a "2" only ends that: who rested before rests again. */
export function reportState(userId: string, token: string, state: Exclude<UserState, '0'>): void {
  if (state === '2') busy.set(userId, new Map(busy.get(userId)).set(token, Infinity));
  else if (state === '3') resting.add({ id: userId });
  else if (!endBusy(userId, token) && !busy.delete(userId)) resting.remove(userId);
  afterCommit(() => presenceEvents.emit('changed', userId));
}

/** Takes a "1" that may come twice, or without its "2": it frees this login and changes nothing else. */
export function reportNotBusy(userId: string, token: string): void {
  if (endBusy(userId, token)) afterCommit(() => presenceEvents.emit('changed', userId));
}

/** Takes the user's own "1": who is busy stays so, and waits for offers afterwards. */
export function endRest(userId: string): void {
  resting.remove(userId);
  afterCommit(() => presenceEvents.emit('changed', userId));
}

/** Counts a push connection of the user, until the answered function is called. */
export function comeOnline(userId: string, token = ''): () => void {
  connections.set(userId, [...(connections.get(userId) ?? []), token]);
  presenceEvents.emit('connected', userId);
  presenceEvents.emit('changed', userId);
  return () => {
    const open = [...(connections.get(userId) ?? [])];
    open.splice(open.indexOf(token), 1);
    lately.set(`${userId} ${token}`, true);
    if (open.length) {
      connections.set(userId, open);
      // An app that only reloads has said so again by then, and no other device may ring meanwhile.
      const logins = busy.get(userId);
      if (logins?.has(token)) logins.set(token, Date.now() + RELOAD_TIME);
    } else {
      connections.delete(userId);
      busy.delete(userId);
      presenceEvents.emit('gone', userId);
    }
    presenceEvents.emit('changed', userId);
  };
}

/** Answers whether this login was busy. An offer rings on all devices, and one that gives it up must not free another. */
function endBusy(userId: string, token: string): boolean {
  const logins = busy.get(userId);
  if (!logins?.delete(token)) return false;
  if (!logins.size) busy.delete(userId);
  return true;
}
