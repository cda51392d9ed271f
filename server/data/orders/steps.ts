import {
  getOrderStateName,
  type AfterSalesStatus,
  type OrderAttr,
  type OrderStatus,
  type Shipment,
} from '@/records/mall';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { DAY, timeText } from '../../frame/time';
import { push } from '../../push/publish';
import { returnStock } from '../goods/skus';
import { notices } from '../notices';
import { cancelOrder } from './buying';
import { advance, orders, type Order } from './orders';
import { isPriceOnTheWay, payBack, payOwner } from './price';

// The steps of a paid order. Each names the state it starts from, so of two that cross the second is refused.

const NO_CASE = { asStatus: undefined, afterSales: undefined };

/** How long an order may stand still while its price is on the way. */
const PATIENCE = 15 * DAY;

/** How an order ends that stands still, by its states: against the side that leaves the other waiting. */
const ENDS_OF_SILENCE: Record<string, ((order: Order) => void) | undefined> = {
  待发货: undoPurchase,
  待收货: complete,
  '退款-待处理': undoPurchase,
  '退款-已拒绝': undoPurchase,
  '退货-待处理': undoPurchase,
  '退货-已同意': complete,
  '退货-已寄回': undoPurchase,
};

onDeadline(
  orders,
  (order) => (order.stepTime && ENDS_OF_SILENCE[getOrderStateName(order)] ? order.stepTime + PATIENCE : undefined),
  (order) => {
    const end = ENDS_OF_SILENCE[getOrderStateName(order)]!;
    end(order);
    const outcome = `订单15天没有进展，已自动结束，货款${end === complete ? '已付给卖家' : '已退回买家'}。`;
    for (const userId of [order.customerId, order.ownerId]) inform(userId, `订单结束：${order.title}`, outcome);
  },
);

export function deliver(order: Order, shipment: Shipment): void {
  requireState(order, '2');
  advance(order, { status: '3', ...shipment, deliveryTime: timeText() });
}

export function receive(order: Order): void {
  requireState(order, '3');
  complete(order);
}

export function applyRefund(order: Order): void {
  requireState(order, '2');
  openCase(order, '6');
}

export function cancelRefund(order: Order): void {
  requireState(order, '6', ['0', '1']);
  advance(order, { status: '2', ...NO_CASE });
}

/** Ends the case at once: an agreed refund that could still be withdrawn would win both goods and money. */
export function agreeToRefund(order: Order): void {
  requireState(order, '6', ['0']);
  undoPurchase(order);
}

export function declineRefund(order: Order): void {
  requireState(order, '6', ['0']);
  advance(order, { asStatus: '1' });
}

export function applyReturn(order: Order): void {
  requireState(order, '3');
  openCase(order, '7');
}

export function cancelReturn(order: Order): void {
  requireState(order, '7', ['2']);
  advance(order, { status: '3', ...NO_CASE });
}

export function agreeToReturn(order: Order, returnAddress: OrderAttr): void {
  requireState(order, '7', ['0']);
  advance(order, { asStatus: '2', afterSales: returnAddress });
}

/** No step leads on from a refused return, so the money is the owner's. */
export function declineReturn(order: Order): void {
  requireState(order, '7', ['0']);
  payOwner(advance(order, { asStatus: '1' }));
}

export function sendReturn(order: Order, shipment: Shipment): void {
  requireState(order, '7', ['2']);
  advance(order, { asStatus: '3', afterSales: { ...order.afterSales!, ...shipment } });
}

export function completeReturn(order: Order): void {
  requireState(order, '7', ['3']);
  undoPurchase(order);
}

/** Takes the order out of the lists of its buyer or its owner. The other one keeps it. */
export function hideOrder(order: Order, userId: string): void {
  if (userId !== order.customerId && userId !== order.ownerId) refuse('只有买家或卖家可以删除订单');
  if (isPriceOnTheWay(order)) refuse('订单还在进行中，结束后才能删除');
  if (order.status === '1') cancelOrder(order);
  orders.update(order.id, { [userId === order.customerId ? 'isHiddenFromBuyer' : 'isHiddenFromOwner']: true });
}

function requireState(order: Order, status: OrderStatus, asStatuses?: AfterSalesStatus[]): void {
  if (order.status !== status || (asStatuses && !asStatuses.includes(order.asStatus!)))
    refuse(`订单当前为“${getOrderStateName(order)}”，不能进行此操作`);
}

function openCase(order: Order, status: '6' | '7'): void {
  const { ownerId, title } = order;
  advance(order, { status, asStatus: '0' });
  // The push only opens the owner's messages, where this notice says why.
  const request = `买家申请${status === '6' ? '退款' : '退货'}：${title}`;
  inform(ownerId, request, '请在“订单 - 我卖 - 退款/售后”中处理。');
  push(ownerId, { type: 'aftercare' });
}

function inform(userId: string, title: string, content: string): void {
  notices.add({ userId, toType: 'PSN', fromName: '订单售后', title, content, state: '0' });
}

function complete(order: Order): void {
  payOwner(advance(order, { status: '4', evaluationTime: timeText(), ...NO_CASE }));
}

/** One that nobody has shipped may have no case yet. */
function undoPurchase(order: Order): void {
  payBack(advance(order, { status: order.status === '7' ? '7' : '6', asStatus: '9' }));
  order.skuList.forEach(({ skuId, num }) => returnStock(skuId, num));
}
