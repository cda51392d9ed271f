import { EventEmitter } from 'node:events';
import type { PushMessage } from '@/records/push-messages';
import { ClientNames } from '../data/names';
import { afterCommit } from '../frame/store';

/** Which of the user's logins are meant: all, all but one, or one alone. */
export interface Logins {
  except?: string;
  only?: string;
}

/** Says "published" for every push. The broker carries it to the user's devices. */
export const pushEvents = new EventEmitter<{ published: [userId: string, text: string, logins: Logins] }>();

export function isMeant(token: string, { except, only }: Logins): boolean {
  return token !== except && (!only || token === only);
}

/** Puts a text on a user's topic, once the writes around it are safe. Who is offline never gets it. */
export function publish(userId: string, text: string, logins: Logins = {}, names = new ClientNames(userId)): void {
  afterCommit(() => pushEvents.emit('published', userId, names.rewrite(text), logins));
}

/** Publishes a message of the server's own. */
export function push(userId: string, message: PushMessage, logins?: Logins): void {
  publish(userId, JSON.stringify(message), logins);
}
