import { refuse } from '../frame/operation';
import { Kind, type Stored } from '../frame/store';

export type RosterList = 'black' | 'white' | 'follow';

/** Says that a user has put a partner on one of their lists. */
export interface RosterEntry extends Stored {
  userId: string;
  partnerId: string;
  list: RosterList;
}

export const rosterEntries = new Kind<RosterEntry>('rosterEntry', { owners: ['userId', 'partnerId'] });
const entriesOn = rosterEntries.index(({ userId, list }) => [`${userId} ${list}`]);
const entriesFor = rosterEntries.index(({ userId, list, partnerId }) => [`${userId} ${list} ${partnerId}`]);
const entriesNaming = rosterEntries.index(({ partnerId }) => [partnerId]);

export function rosterOf(userId: string, list: RosterList): Readonly<RosterEntry>[] {
  return entriesOn(`${userId} ${list}`);
}

export function isListed(userId: string, list: RosterList, partnerId: string): boolean {
  return entriesFor(`${userId} ${list} ${partnerId}`).length > 0;
}

/** How many people follow the user or have them on the white list. */
export function countFans(userId: string): number {
  const entries = entriesNaming(userId).filter(({ list }) => list !== 'black');
  return new Set(entries.map((entry) => entry.userId)).size;
}

/** Whether either of two users has the other on the black list. */
export function isBlacklisted(a: string, b: string): boolean {
  return isListed(a, 'black', b) || isListed(b, 'black', a);
}

/** Refuses a message to these readers. Only a user who has blocked one of them learns why. */
export function refuseWriting(userId: string, readers: string[], refusal: string): never {
  const isOwnWish = readers.some((readerId) => isListed(userId, 'black', readerId));
  return refuse(isOwnWish ? '对方在您的黑名单中，移出后才能留言' : refusal);
}
