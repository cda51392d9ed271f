import type { MallOrder, OrderAfterSales, OrderAttr } from '@/records/mall';
import { refuse } from '../../frame/operation';
import { Kind } from '../../frame/store';
import { FORMER_NAME } from '../users';

/** A purchase of a product, under the id of its trade. It keeps its own copy of all it shows, and outlives its goods. */
export interface Order extends Omit<MallOrder, 'price' | 'orderAttr'> {
  fen: number;
  orderAttr: OrderAttr;
  /** The goods' owner, who gets the money. */
  ownerId: string;
  /** Who answers its chat: the owner or an appointed staff member. Empty until one does. */
  handlerId: string;
  /** When a paid order came to where it stands, in milliseconds. The seeded ones have none, and stand still. */
  stepTime?: number;
  afterSales?: OrderAfterSales;
  isHiddenFromBuyer?: boolean;
  isHiddenFromOwner?: boolean;
}

/** For so many days an order may stand still while its price is on the way. */
export const PATIENCE_DAYS = 15;
export const UNKNOWN_ORDER_TEXT = '订单不存在';

export const orders = new Kind<Order>('mallOrder', {
  parties: ['customerId', 'ownerId', 'handlerId'],
  // Completed or cancelled.
  isClosed: ({ status }) => status === '4' || status === '5',
});

export const boughtBy = orders.index(({ customerId }) => [customerId]);
export const soldBy = orders.index(({ ownerId }) => [ownerId]);

/** Takes a paid order on, and begins the time that the next step may take. */
export function advance({ id }: Pick<Order, 'id'>, changes: Partial<Omit<Order, 'id'>>): Readonly<Order> {
  return orders.update(id, { ...changes, stepTime: Date.now() });
}

/** An order as one of the people who may read it sees it. */
export function orderView(order: Readonly<Order>, userId: string): MallOrder {
  const { id, orderCode, goodsId, title, customerId, skuList, orderAttr, status, asStatus, evaluationStatus } = order;
  const { payType, paySn, logisticsCompany, logisticsCode, waybillCode } = order;
  const { createTime, payTime, deliveryTime, cancelTime, evaluationTime } = order;
  return {
    ...{ id, orderCode, goodsId, title, customerId, skuList, orderAttr, status, asStatus, evaluationStatus },
    ...{ price: order.fen / 100, payType, paySn, logisticsCompany, logisticsCode, waybillCode },
    ...{ createTime, payTime, deliveryTime, cancelTime, evaluationTime },
    ...(userId !== customerId && { notes: order.notes }),
  };
}

/** Whether the user has ever paid for an order of this goods. */
export function hasOrdered(userId: string, goodsId: string): boolean {
  return boughtBy(userId).some((order) => order.goodsId === goodsId && order.payTime);
}

/** An order outlives the accounts of its parties, but not the places where they live. */
export function forgetAddresses(userId: string): void {
  const nowhere = { receiptName: FORMER_NAME, receiptMobile: '', receiptAddress: '', receiptDetailAddress: '' };
  for (const { id } of [...boughtBy(userId)]) orders.update(id, { orderAttr: nowhere });
  for (const { id, afterSales } of [...soldBy(userId)])
    if (afterSales) orders.update(id, { afterSales: { ...afterSales, ...nowhere } });
}

/** The user's own completed order. */
export function requireAppraisable(id: string, userId: string): Readonly<Order> {
  const order = orders.get(id);
  if (order?.customerId !== userId) refuse(UNKNOWN_ORDER_TEXT);
  return order.status === '4' ? order : refuse('订单完成后才能评价');
}
