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
import { returnStock } from '../goods/skus';
import { cancelOrder } from './buying';
import { informBuyer, informOwner, urgeOwner } from './news';
import { PATIENCE_DAYS, advance, orders, type Order } from './orders';
import { isPriceOnTheWay, payBack, payOwner } from './price';

// The steps of a paid order. Each names the state it starts from, so of two that cross the second is refused.

const NO_CASE = { asStatus: undefined, afterSales: undefined };

/** Whose step an order waits for while its price is on the way, by its status and, in a case, its after-sales status. */
const WAITS_FOR: Record<string, 'buyer' | 'seller' | undefined> = {
  '2': 'seller',
  '3': 'buyer',
  '6/0': 'seller',
  '6/1': 'buyer',
  '7/0': 'seller',
  '7/2': 'buyer',
  '7/3': 'seller',
};

onDeadline(
  orders,
  (order) => (order.stepTime && sideToAct(order) ? order.stepTime + PATIENCE_DAYS * DAY : undefined),
  (order) => {
    const [event, outcome] = endSilence(order);
    for (const informSide of [informBuyer, informOwner])
      informSide(order, event, `订单${PATIENCE_DAYS}天没有进展，${outcome}。`);
  },
);

/** Who has to act on an order before its price can go to either side; nobody once it has. */
export function sideToAct({ status, asStatus }: Order): 'buyer' | 'seller' | undefined {
  return WAITS_FOR[status === '6' || status === '7' ? `${status}/${asStatus}` : status];
}

/** Decides against the side that leaves the other waiting, and answers what has happened. */
function endSilence(order: Order): [event: string, outcome: string] {
  if (sideToAct(order) === 'seller') {
    undoPurchase(order);
    return ['订单结束', `已自动结束，${yuanOf(order)}已退回买家的钱包余额`];
  }
  if (order.status === '6') {
    advance(order, { status: '2', ...NO_CASE });
    return ['退款申请已关闭', `被拒绝的退款申请已自动撤消，等待卖家在${PATIENCE_DAYS}天内发货`];
  }
  complete(order);
  return ['订单结束', '已自动结束，货款已付给卖家'];
}

export function deliver(order: Order, shipment: Shipment): void {
  requireState(order, '2');
  advance(order, { status: '3', ...shipment, deliveryTime: timeText() });
  informBuyer(order, '卖家已发货', `请在${PATIENCE_DAYS}天内确认收货或申请退货，逾期货款将付给卖家。`);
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
  urgeOwner(order, '买家撤消了退款申请', '发货');
}

/** Ends the case at once: an agreed refund that could still be withdrawn would win both goods and money. */
export function agreeToRefund(order: Order): void {
  requireState(order, '6', ['0']);
  undoPurchase(order);
  tellOfRefund(order);
}

export function declineRefund(order: Order): void {
  requireState(order, '6', ['0']);
  advance(order, { asStatus: '1' });
  informBuyer(order, '卖家拒绝了退款', `撤消申请后卖家才能发货，${PATIENCE_DAYS}天后会自动撤消。`);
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
  informBuyer(order, '卖家同意退货', `请在${PATIENCE_DAYS}天内寄回并填写运单号，逾期货款将付给卖家。`);
}

/** No step leads on from a refused return, so the money is the owner's. */
export function declineReturn(order: Order): void {
  requireState(order, '7', ['0']);
  payOwner(advance(order, { asStatus: '1' }));
  informBuyer(order, '卖家拒绝了退货', '订单已结束，货款已付给卖家。');
}

export function sendReturn(order: Order, shipment: Shipment): void {
  requireState(order, '7', ['2']);
  advance(order, { asStatus: '3', afterSales: { ...order.afterSales!, ...shipment } });
  urgeOwner(order, '买家已寄回商品', '确认收货并退款');
}

export function completeReturn(order: Order): void {
  requireState(order, '7', ['3']);
  undoPurchase(order);
  tellOfRefund(order);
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

/** Names the wallet, because whoever has paid in another app would look for it there. */
function tellOfRefund(order: Order): void {
  informBuyer(order, '退款已到账', `${yuanOf(order)}已退回您的钱包余额。`);
}

function yuanOf({ fen }: Order): string {
  return `${fen / 100}元`;
}

function openCase(order: Order, status: '6' | '7'): void {
  advance(order, { status, asStatus: '0' });
  // The push only opens the owner's messages, where this notice says why.
  urgeOwner(order, `买家申请${status === '6' ? '退款' : '退货'}`, '处理申请', { type: 'aftercare' });
}

function complete(order: Order): void {
  payOwner(advance(order, { status: '4', evaluationTime: timeText(), ...NO_CASE }));
}

/** One that nobody has shipped may have no case yet. */
function undoPurchase(order: Order): void {
  payBack(advance(order, { status: order.status === '7' ? '7' : '6', asStatus: '9' }));
  order.skuList.forEach(({ skuId, num }) => returnStock(skuId, num));
}
