import { refuse } from '../../frame/operation';
import { hasOrdered } from '../orders/orders';
import { demandsOf } from './demands';
import { GONE_TEXT, requireGoods, type Goods } from './goods';
import { sellersOf } from './staff';

/** Whether the user has paid for something that lasts: its film, its fixed price, or an order. */
export function hasBought(userId: string, goodsId: string): boolean {
  return demandsOf(userId, goodsId).length > 0 || hasOrdered(userId, goodsId);
}

/** Everybody reads a goods until it is deleted; then only its owner, its staff and who has paid for it. */
export function requireReadable(id: string, userId: string): Readonly<Goods> {
  const goods = requireGoods(id);
  return !goods.isDeleted || sellersOf(id).includes(userId) || hasBought(userId, id) ? goods : refuse(GONE_TEXT);
}
