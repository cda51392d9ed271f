import { randomBytes } from 'node:crypto';
import { Expiring } from '../frame/expiring';
import { refuse } from '../frame/operation';
import { MINUTE } from '../frame/time';
import { mayMeet } from './room-access';

const tokens = new Expiring<{ userId: string; channel: string }>(10 * MINUTE);

/** Permission for one user to join one audio/video channel, for a short while. */
export function issueChannelToken(userId: string, channel: string): string {
  if (!mayMeet(userId, channel)) refuse('您不能进入这个房间');
  const token = randomBytes(24).toString('base64url');
  tokens.set(token, { userId, channel });
  return token;
}

export function isChannelToken(token: string, userId: string, channel: string): boolean {
  const issued = tokens.get(token);
  return issued?.userId === userId && issued.channel === channel;
}
