import { refuse } from '../../frame/operation';
import { hasOrdered } from '../orders/orders';
import { demandsOf } from './demands';
import { GONE_TEXT, requireGoods, type Goods } from './goods';
import { sellersOf } from './staff';

/** Everybody reads a goods until it is deleted; then only its owner, its staff and who has paid for it. */
export function requireReadable(id: string, userId: string): Readonly<Goods> {
  const goods = requireGoods(id);
  const mayRead =
    !goods.isDeleted || sellersOf(id).includes(userId) || demandsOf(userId, id).length || hasOrdered(userId, id);
  return mayRead ? goods : refuse(GONE_TEXT);
}
