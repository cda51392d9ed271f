import type { GoodsStaff } from '@/records/goods';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';
import { isBlacklisted } from '../rosters';
import { faceOf, requireUser } from '../users';
import { allGoods, type Goods } from './goods';

/** Says that a user answers for a goods beside its owner. */
interface StaffEntry extends Stored {
  goodsId: string;
  userId: string;
}

export const staffEntries = new Kind<StaffEntry>('goodsStaff', { owners: ['userId'] });

const entriesOf = staffEntries.index(({ goodsId }) => [goodsId]);

/** Nobody asks whom an owner adds, so a black list between the two ends it. */
export function staffOf(goodsId: string): Readonly<StaffEntry>[] {
  const ownerId = allGoods.get(goodsId)?.ownerId ?? '';
  return entriesOf(goodsId).filter(({ userId }) => !isBlacklisted(userId, ownerId));
}

export function isStaff(userId: string, goodsId: string): boolean {
  return staffOf(goodsId).some((entry) => entry.userId === userId);
}

/** Who stands behind a goods, also after it is deleted: its owner, then its staff. */
export function sellersOf(goodsId: string): string[] {
  const goods = allGoods.get(goodsId);
  return goods ? [...new Set([goods.ownerId, ...staffOf(goodsId).map(({ userId }) => userId)])] : [];
}

/** Answers the user's entry, which may have been there already. */
export function addStaff({ id: goodsId, ownerId }: Goods, userId: string): Readonly<StaffEntry> {
  if (requireUser(userId).id === ownerId) refuse('发布者本人无需添加');
  return staffOf(goodsId).find((entry) => entry.userId === userId) ?? staffEntries.add({ goodsId, userId });
}

export function staffRow({ id, goodsId, userId }: StaffEntry): GoodsStaff {
  const { name, avatar } = faceOf(userId);
  return { id, goodsId, userId, userName: name, userAvatar: avatar };
}
