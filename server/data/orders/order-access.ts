import { refuse } from '../../frame/operation';
import { isStaff, sellersOf } from '../goods/staff';
import { isBlacklisted } from '../rosters';
import { UNKNOWN_ORDER_TEXT, orders, type Order } from './orders';
import { isPriceOnTheWay } from './price';

/**
 * Who answers an order's chat; empty if nobody does. An appointment ends when its holder leaves the goods' staff, or with
 * a black list between him and the buyer, who then has the owner.
 */
export function handlerOf({ handlerId, ownerId, goodsId, customerId }: Order): string {
  const isAppointed = isStaff(handlerId, goodsId) && !isBlacklisted(customerId, handlerId);
  return handlerId === ownerId || isAppointed ? handlerId : '';
}

/** The one rule of who reads an order and its chat: its buyer, the goods' owner and the appointed staff member. */
export function partiesOf(order: Order): string[] {
  return [...new Set([order.customerId, order.ownerId, handlerOf(order)])].filter(Boolean);
}

/** Who may write in its chat: its parties. A black list between buyer and owner closes it once its price is settled. */
export function maySpeak(userId: string, order: Order): boolean {
  const isOpen = isPriceOnTheWay(order) || !isBlacklisted(order.customerId, order.ownerId);
  return isOpen && partiesOf(order).includes(userId);
}

/** Whether the user may find, mark and ship the order. A staff member who has bought it is only its buyer. */
export function isSellerOf(userId: string, { goodsId, customerId }: Order): boolean {
  return userId !== customerId && sellersOf(goodsId).includes(userId);
}

/** To everybody but its parties an order looks like none. */
export function orderOfParty(id: string, userId: string): Readonly<Order> {
  const order = orders.get(id);
  return order && partiesOf(order).includes(userId) ? order : refuse(UNKNOWN_ORDER_TEXT);
}

export function orderOfBuyer(id: string, userId: string): Readonly<Order> {
  const order = orderOfParty(id, userId);
  return order.customerId === userId ? order : refuse('只有买家可以进行此操作');
}

export function orderOfOwner(id: string, userId: string): Readonly<Order> {
  const order = orderOfParty(id, userId);
  return order.ownerId === userId ? order : refuse('只有卖家可以进行此操作');
}

export function orderOfSeller(id: string, userId: string): Readonly<Order> {
  const order = orders.get(id);
  return order && isSellerOf(userId, order) ? order : orderOfOwner(id, userId);
}
