import { EventEmitter } from 'node:events';
import type { UserState } from '@/services/user';
import { Kind, afterCommit, type Stored } from '../store';

/** The users who have chosen to rest, under their ids. The choice outlasts the app and the server. */
const resting = new Kind<Stored>('resting', { owners: ['id'] });
/** Being busy lies over that choice and ends with the app, so it is not stored. */
const busy = new Set<string>();
/** How many open push connections each user has. */
const connections = new Map<string, number>();

/** Says "changed" with the user whose state may be another now. */
export const presenceEvents = new EventEmitter<{ changed: [userId: string] }>();

export function isOnline(userId: string): boolean {
  return connections.has(userId);
}

export function stateOf(userId: string): UserState {
  if (!isOnline(userId)) return '0';
  if (busy.has(userId)) return '2';
  return resting.get(userId) ? '3' : '1';
}

/** Takes what a device reports. The "1" that ends a "2" only ends that: who rested before rests again. */
export function reportState(userId: string, state: Exclude<UserState, '0'>): void {
  if (state === '2') busy.add(userId);
  else if (state === '3') resting.add({ id: userId });
  else if (!busy.delete(userId) && resting.get(userId)) resting.remove(userId);
  afterCommit(() => presenceEvents.emit('changed', userId));
}

/** Counts a push connection of the user, until the answered function is called. */
export function comeOnline(userId: string): () => void {
  countConnection(userId, 1);
  return () => countConnection(userId, -1);
}

function countConnection(userId: string, step: 1 | -1): void {
  const count = (connections.get(userId) ?? 0) + step;
  if (count) {
    connections.set(userId, count);
  } else {
    connections.delete(userId);
    busy.delete(userId);
  }
  presenceEvents.emit('changed', userId);
}
