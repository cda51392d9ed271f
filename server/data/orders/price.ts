import { heldFor, ofUser, onway, transfer, usable, type Transfer } from '../money/ledger';
import type { Order } from './orders';

/** Where a payment goes: on the way to the owner, until one of the two functions below takes it from there. */
export function paymentFor({ ownerId, title }: Order): Pick<Transfer, 'to' | 'title' | 'purpose'> {
  return { to: onway(ofUser(ownerId)), title: `购买商品：${title}`, purpose: 'payment' };
}

export function isPriceOnTheWay({ id }: Order): boolean {
  return heldFor(id).length > 0;
}

export function payOwner(order: Order, createTime?: string): void {
  const to = usable(ofUser(order.ownerId));
  transfer({ ...priceOf(order), to, title: `售出商品：${order.title}`, purpose: 'earning', createTime });
}

/** To the buyer's wallet, however it was paid. */
export function payBack(order: Order, createTime?: string): void {
  const to = usable(ofUser(order.customerId));
  transfer({ ...priceOf(order), to, title: `订单退款：${order.title}`, purpose: 'refund', createTime });
}

function priceOf({ id, ownerId, fen }: Order): Pick<Transfer, 'from' | 'fen' | 'subjectId'> {
  return { from: onway(ofUser(ownerId)), fen, subjectId: id };
}
