import { Kind, type Stored } from '../frame/store';

export type RosterList = 'black' | 'white' | 'follow';

/** Says that a user has put a partner on one of their lists. */
export interface RosterEntry extends Stored {
  userId: string;
  partnerId: string;
  list: RosterList;
}

export const rosterEntries = new Kind<RosterEntry>('rosterEntry', { owners: ['userId', 'partnerId'] });

export function rosterOf(userId: string, list: RosterList): Readonly<RosterEntry>[] {
  return rosterEntries.filter((entry) => entry.userId === userId && entry.list === list);
}

export function isListed(userId: string, list: RosterList, partnerId: string): boolean {
  return rosterOf(userId, list).some((entry) => entry.partnerId === partnerId);
}

/** How many people follow the user or have them on the white list. */
export function countFans(userId: string): number {
  const entries = rosterEntries.filter(({ partnerId, list }) => partnerId === userId && list !== 'black');
  return new Set(entries.map((entry) => entry.userId)).size;
}

/** Whether either of two users has the other on the black list. */
export function isBlacklisted(a: string, b: string): boolean {
  return isListed(a, 'black', b) || isListed(b, 'black', a);
}
