import { EventEmitter } from 'node:events';
import type { PushMessage } from '@/records/push-messages';
import { ClientNames } from '../data/names';
import { afterCommit } from '../frame/store';

/** Says "published" for every push. The broker carries it to the user's devices. */
export const pushEvents = new EventEmitter<{ published: [userId: string, text: string, exceptToken?: string] }>();

/**
 * Puts a text on a user's topic, once the writes around it are safe. Who is offline never gets it, nor does the login
 * of `exceptToken`.
 */
export function publish(userId: string, text: string, exceptToken?: string): void {
  afterCommit(() => pushEvents.emit('published', userId, new ClientNames(userId).write(text), exceptToken));
}

/** Publishes a message of the server's own. */
export function push(userId: string, message: PushMessage, exceptToken?: string): void {
  publish(userId, JSON.stringify(message), exceptToken);
}
