import { randomUUID } from 'node:crypto';
import type { LoginResult, NameAndDescription, UserProfileInfo } from '@/records/user';
import { refuse } from '../frame/operation';
import { Kind, atomic, type Stored } from '../frame/store';

/** An account. The id of a phone account is its mobile number. */
export interface User
  extends Stored, NameAndDescription, Omit<UserProfileInfo, 'fans' | 'follow' | keyof NameAndDescription> {
  /** The id by which strangers know this user. It outlasts a change of number. */
  standIn: string;
  /** The code with which this user invites others. */
  spreadCode: string;
  /** Who invited this user, or empty. */
  referrerId: string;
  /** When the referrer added this user to the team, unless that was at the first login. */
  boundTime?: string;
}

/** Where the local server takes everybody to be whose city it does not know. */
export const HOME_CITY = { cityCode: '3301', cityName: '杭州市' };

/** What others read in place of the name of somebody whose account is gone. */
export const FORMER_NAME = '已注销用户';

export const users = new Kind<User>('user', { owners: ['id'], parties: ['referrerId'] });
const knownAs = users.index(({ standIn }) => [standIn]);

export function userKnownAs(standIn: string): Readonly<User> | undefined {
  return knownAs(standIn).at(0);
}

/** Gives a stand-in to the accounts of an older data folder, once: the alias by which strangers knew some of them. */
export function addStandIns(): void {
  const aliases = new Kind<Stored & { userId: string }>('dravelonAlias');
  atomic(() => {
    const aliasOf = new Map(aliases.all().map(({ id, userId }) => [userId, id]));
    for (const { id } of users.filter(({ standIn }) => !standIn))
      users.update(id, { standIn: aliasOf.get(id) ?? randomUUID() });
    aliases.all().forEach(({ id }) => aliases.remove(id));
  });
}

export function requireUser(userId: string): Readonly<User> {
  return users.get(userId) ?? refuse('用户不存在');
}

/** How a user appears in other people's rows, also after the account is gone. */
export function faceOf(userId: string): Pick<User, 'name' | 'avatar'> {
  const { name = FORMER_NAME, avatar = '' } = users.get(userId) ?? {};
  return { name, avatar };
}

export function loginResult(userId: string): LoginResult {
  const { name, avatar, kinds } = requireUser(userId);
  return { userId, userName: name, avatar, userType: kinds };
}
