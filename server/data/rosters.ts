import { Kind, type Stored } from '../frame/store';

export type RosterList = 'black' | 'white';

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

/** Whether either of two users has the other on the black list. */
export function isBlacklisted(a: string, b: string): boolean {
  return isListed(a, 'black', b) || isListed(b, 'black', a);
}
