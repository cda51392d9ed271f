import { randomUUID } from 'node:crypto';
import { Kind, type Stored } from '../../frame/store';

/** A user id is a mobile number, and many users are children: strangers know them by this record's random id. */
interface Alias extends Stored {
  userId: string;
}

const aliases = new Kind<Alias>('dravelonAlias', { owners: ['userId'] });

/** The id under which the viewer knows a user: the real one only for oneself. */
export function idShownTo(viewerId: string, userId: string): string {
  if (userId === viewerId) return userId;
  return (aliases.find((alias) => alias.userId === userId) ?? aliases.add({ id: randomUUID(), userId })).id;
}

/** Whom the viewer means by a sent id. Another's real id names nobody, so that no number can be tried out. */
export function userMeantBy(viewerId: string, sentId: string): string | undefined {
  return sentId === viewerId ? viewerId : aliases.get(sentId)?.userId;
}
