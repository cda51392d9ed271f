import type { GoodsStaff } from '@/records/goods';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';
import { mayCall } from '../pairing/calling';
import { isBlacklisted } from '../rosters';
import { faceOf, requireUser } from '../users';
import { allGoods, requireGoods, type Goods } from './goods';

/** Says that a user answers for a goods beside its owner. */
interface StaffEntry extends Stored {
  goodsId: string;
  userId: string;
}

export const staffEntries = new Kind<StaffEntry>('goodsStaff', { owners: ['userId'] });

const entriesOf = staffEntries.index(({ goodsId }) => [goodsId]);

// Written down, or lifting the black list would bring the role back.
onDeadline(
  staffEntries,
  (entry) => (isOver(entry) ? 0 : undefined),
  ({ id }) => staffEntries.remove(id),
);

export function staffOf(goodsId: string): Readonly<StaffEntry>[] {
  return entriesOf(goodsId).filter((entry) => !isOver(entry));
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
  // Whoever is added is called for every question on the goods.
  if (!mayCall(ownerId, userId)) refuse('无法添加对方');
  return staffOf(goodsId).find((entry) => entry.userId === userId) ?? staffEntries.add({ goodsId, userId });
}

export function staffRow({ id, goodsId, userId }: StaffEntry): GoodsStaff {
  const { name, avatar } = faceOf(userId);
  return { id, goodsId, userId, userName: name, userAvatar: avatar };
}

/** Nobody asks whom an owner adds, so that a black list between the two is the way out. */
function isOver({ userId, goodsId }: StaffEntry): boolean {
  return isBlacklisted(userId, requireGoods(goodsId).ownerId);
}
