import { randomBytes } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { onDeadline } from '../../frame/deadlines';
import { hashOf } from '../../frame/hash';
import { Kind, afterCommit, type Stored } from '../../frame/store';
import { DAY } from '../../frame/time';

/** Of a login that isn't used. */
export const LIFETIME = 30 * DAY;

/** One login. Its id is the hash of its token, so the database holds nothing to log in with. */
interface Session extends Stored {
  userId: string;
  expires: number;
}

const sessions = new Kind<Session>('session', { owners: ['userId'] });

/** Says "ended" with the user, so that lasting connections can check whether their token still holds. */
export const sessionEvents = new EventEmitter<{ ended: [userId: string] }>();

onDeadline(sessions, ({ expires }) => expires, end);

/** Logs a user in and answers the bearer token. */
export function startSession(userId: string): string {
  const token = randomBytes(24).toString('base64url');
  sessions.add({ id: hashOf(token), userId, expires: Date.now() + LIFETIME });
  return token;
}

export function userOfToken(token: string): string | undefined {
  const session = sessions.get(hashOf(token));
  return session && session.expires > Date.now() ? session.userId : undefined;
}

/** Whether any device still holds a login of the user. */
export function isLoggedIn(userId: string): boolean {
  return !!sessions.find((session) => session.userId === userId);
}

/** Has a login last from now on, as it is used. Written down once a day at most. */
export function extendSession(token: string): void {
  const [session, expires] = [sessions.get(hashOf(token)), Date.now() + LIFETIME];
  if (session && session.expires <= expires - DAY) sessions.update(session.id, { expires });
}

export function endSession(token: string): void {
  const session = sessions.get(hashOf(token));
  if (session) end(session);
}

/** On every device, but for the login of `exceptToken`. */
export function endAllSessions(userId: string, exceptToken = ''): void {
  const keptId = hashOf(exceptToken);
  sessions.filter((session) => session.userId === userId && session.id !== keptId).forEach(end);
}

function end({ id, userId }: Session): void {
  sessions.remove(id);
  afterCommit(() => sessionEvents.emit('ended', userId));
}
