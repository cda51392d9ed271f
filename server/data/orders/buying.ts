import type { OrderAttr, OrderSku } from '@/records/mall';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { MINUTE, timeOf, timeText } from '../../frame/time';
import { requireOnSale, type Goods } from '../goods/goods';
import { requireInStock, requireSku, takeStock, type Sku } from '../goods/skus';
import { openTrade, tradeNumber, type Trade, type TradeRules } from '../money/trades';
import { isBlacklisted } from '../rosters';
import { urgeOwner } from './news';
import { advance, boughtBy, orders, soldBy, type Order } from './orders';
import { paymentFor } from './price';

/** So many pieces of one SKU. */
export interface Wish {
  skuId: string;
  num: number;
}

export const PAYING_TIME = 30 * MINUTE;
const PAY_TYPES = { balance: 'balance', alipay: 'alipay', weixin: 'wechat' } as const;

/** The pieces are taken only now, so an unpaid order keeps nobody else from buying. */
export const GOODS_ORDER: TradeRules = {
  obstacle: ({ id }) => (Date.now() < (payableUntil(orders.get(id)!) ?? 0) ? undefined : '订单已取消'),
  booking: ({ id }) => paymentFor(orders.get(id)!),
  onPaid: (trade) => {
    const order = advance(trade, { status: '2', ...paymentOf(trade), payTime: timeText() });
    requireOnSale(order.goodsId);
    order.skuList.forEach(({ skuId, num }) => takeStock(skuId, num));
    urgeOwner(order, '新订单', '发货');
  },
};

onDeadline(orders, payableUntil, (order) => cancelOrder(order, payableUntil(order)));

/** `agreedFen` is the total that the buyer has seen: the order is made at that price or not at all. */
export function placeOrder(userId: string, goodsId: string, wishes: Wish[], agreedFen: number, to: OrderAttr): Order {
  const goods = requireOnSale(goodsId);
  if (goods.ownerId === userId) refuse('不能购买自己的商品');
  // Its price would open a chat between the two again.
  if (isBlacklisted(userId, goods.ownerId)) refuse('双方在黑名单中，不能购买');
  if (!wishes.length) refuse('请先购买商品');
  if (new Set(wishes.map(({ skuId }) => skuId)).size < wishes.length) refuse('同一单品不能重复下单');
  if (wishes.some(({ skuId, num }) => requireInStock(skuId, num).goodsId !== goodsId)) refuse('单品不属于该商品');
  const fen = totalOf(wishes);
  if (fen !== agreedFen) refuse('商品价格已变化，请重新下单');
  return orders.add(newOrder(openTrade('BG', userId, fen), goods, wishes, to));
}

export function totalOf(wishes: Wish[]): number {
  return wishes.reduce((sum, { skuId, num }) => sum + requireSku(skuId).priceFen * num, 0);
}

/** The unpaid order that a trade stands for. */
export function newOrder({ id, createTime, payerId, fen }: Trade, goods: Goods, wishes: Wish[], to: OrderAttr): Order {
  return {
    id,
    createTime,
    orderCode: createTime.slice(0, 10).replaceAll('-', '') + id.padStart(8, '0'),
    goodsId: goods.id,
    title: goods.title,
    skuList: wishes.map(({ skuId, num }) => lineOf(requireSku(skuId), num)),
    fen,
    orderAttr: to,
    customerId: payerId,
    ownerId: goods.ownerId,
    handlerId: '',
    status: '1',
  };
}

/** What an order says about the payment of its trade. Only a payment outside has a serial number. */
export function paymentOf(trade: Trade): Pick<Order, 'payType' | 'paySn'> {
  const payType = PAY_TYPES[trade.paidBy!];
  return { payType, paySn: payType === 'balance' ? undefined : tradeNumber(trade) };
}

export function cancelOrder({ id }: Order, time?: number): void {
  orders.update(id, { status: '5', cancelTime: timeText(time) });
}

export function cancelUnpaidOrders(userId: string): void {
  for (const order of [...boughtBy(userId), ...soldBy(userId)]) if (order.status === '1') cancelOrder(order);
}

function payableUntil({ status, createTime }: Order): number | undefined {
  return status === '1' ? timeOf(createTime) + PAYING_TIME : undefined;
}

function lineOf({ id, goodsId, name, subtitle, url, priceFen }: Sku, num: number): OrderSku {
  const sku = { skuId: id, skuNo: id, skuName: name, skuSpecs: subtitle, skuImage: url };
  return { spuId: goodsId, ...sku, num, price: priceFen / 100 };
}
