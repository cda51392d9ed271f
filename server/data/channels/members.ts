import type { ChannelMemberState } from '@/records/channel';
import { Kind, type Stored } from '../../frame/store';
import { channels } from './channels';

export type Role = 'asker' | 'answerer';

/** An asker in a channel, or an answerer with one label. The owner has no row. */
export interface Member extends Stored {
  channelCode: string;
  userId: string;
  role: Role;
  /** Empty for an asker. */
  labelCode: string;
  state: ChannelMemberState;
  /** What the applicant wrote and showed. */
  auditMind: string;
  pictures: string[];
  /** What the owner wrote with his last verdict. */
  remark?: string;
  /** Its user applies again after the owner has rejected or removed them. */
  wasRefused?: boolean;
  /** Its user has given it up. It is kept only to tell that the owner has rejected or removed them. */
  isGivenUp?: true;
}

export const members = new Kind<Member>('channelMember', { owners: ['userId'] });

/** The rows that have all of the wanted values. Those that were given up must be asked for. */
export function rowsOf(wanted: Partial<Omit<Member, 'pictures'>>): Readonly<Member>[] {
  const values = Object.entries({ isGivenUp: undefined, ...wanted });
  return members.filter((row) => values.every(([field, value]) => Reflect.get(row, field) === value));
}

export function isApproved(wanted: Pick<Member, 'channelCode' | 'userId'> & Partial<Member>): boolean {
  return rowsOf({ ...wanted, state: '2' }).length > 0;
}

/** Whom the owner has rejected or removed comes back only with his consent, whatever they have given up since. */
export function isRefused({ state, wasRefused }: Member): boolean {
  return state === '-1' || !!wasRefused;
}

/** Takes away the row of somebody who leaves, or whose label does. */
export function giveUp(row: Member): void {
  if (isRefused(row)) members.update(row.id, { state: '-1', isGivenUp: true });
  else members.remove(row.id);
}

/** Places are taken by approved persons, however many rows they have. */
export function headcount(channelCode: string, role: Role): number {
  return new Set(rowsOf({ channelCode, role, state: '2' }).map(({ userId }) => userId)).size;
}

/** Whether the user owns the channel or is approved in it. */
export function isInsider(userId: string, channelCode: string): boolean {
  return channels.get(channelCode)?.userId === userId || isApproved({ channelCode, userId });
}

/** Whether the channel is private, and the user stands outside. */
export function isShutOut(userId: string, channelCode: string): boolean {
  return channels.get(channelCode)?.visibleType === '0' && !isInsider(userId, channelCode);
}

/** Whether a question's channel, if it has one, lets this user answer it. Certification is a matter of its own. */
export function channelAdmits(userId: string, asked: Pick<Member, 'channelCode' | 'labelCode'>): boolean {
  const { channelCode, labelCode } = asked;
  const channel = channels.get(channelCode);
  return !channel || channel.userId === userId || isApproved({ channelCode, userId, role: 'answerer', labelCode });
}
