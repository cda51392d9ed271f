import type { Maybe } from '@/basics/values';
import type { Data, Page } from '@/records/api-response';
import type { MallOrder, OrderAfterSales, OrderAttr, OrderCount, OrderStatus, Shipment } from '@/records/mall';
import { sellersOf } from '../data/goods/staff';
import { isSellerOf, orderOfBuyer, orderOfOwner, orderOfParty, orderOfSeller } from '../data/orders/order-access';
import { placeOrder, type Wish } from '../data/orders/buying';
import { appoint } from '../data/orders/chat';
import { boughtBy, orderView, orders, soldBy, type Order } from '../data/orders/orders';
import * as steps from '../data/orders/steps';
import { filter, matches, matchesAny, nested, oneOf, positiveFen, sized, text, wholeNumber } from '../frame/fields';
import { refuse, taking, type Call, type Fields, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

/** The first status that has orders chooses the tab, so each side begins with what waits for it. */
const BUYER_STATUSES: OrderStatus[] = ['3', '2', '7', '6', '1', '4', '5'];
const SELLER_STATUSES: OrderStatus[] = ['2', '6', '7', '3', '1', '4', '5'];
const WRONG_QUANTITY_TEXT = '请确认数量';
/** An order comes with a line for each of its goods' items. */
const MAX_ORDER_BYTES = 100_000;

const asParty = ({ userId, body }: Call) => orderOfParty(text(body['id']), userId);
const asBuyer = ({ userId, body }: Call) => orderOfBuyer(text(body['id']), userId);
const asOwner = ({ userId, body }: Call) => orderOfOwner(text(body['id']), userId);
const asSeller = ({ userId, body }: Call) => orderOfSeller(text(body['id']), userId);

export const mall: Routes = {
  'POST /velko/mall/buy': taking(MAX_ORDER_BYTES, ({ userId, body }): Data<string> => {
    const to = fullAddress(body['orderAttr'], '请确认送货地址');
    const fen = positiveFen(body['price'], WRONG_QUANTITY_TEXT);
    return { data: placeOrder(userId, text(body['goodsId']), wishes(body['skuList']), fen, to).id };
  }),

  'POST /velko/mall/myOrder': (call): Page<MallOrder> => {
    const { userId, body } = call;
    const part = text(body['title']).trim().toLowerCase();
    const found = listed(call).filter(
      ({ status, title }) => matchesAny(body['status'], status) && title.toLowerCase().includes(part),
    );
    const { rows, total } = page(found, { orderByColumn: 'create_time', isAsc: 'desc', ...body });
    return { rows: rows.map((order) => orderView(order, userId)), total };
  },
  'POST /velko/mall/groupCount': (call): Data<OrderCount[]> => {
    const all = listed(call);
    const counted = (status: OrderStatus) => ({ status, total: all.filter((order) => order.status === status).length });
    return { data: (wantsSales(call) ? SELLER_STATUSES : BUYER_STATUSES).map(counted).filter(({ total }) => total) };
  },
  'POST /velko/mall/searchOrder': ({ userId, body }): Data<Maybe<MallOrder>> => {
    const goodsId = text(body['goodsId']);
    if (!sellersOf(goodsId).includes(userId)) refuse('只有卖家可以查询订单');
    const found = boughtBy(text(body['customerId'])).findLast(
      (order) => order.goodsId === goodsId && matches(body['status'], order.status) && isSellerOf(userId, order),
    );
    return { data: found ? orderView(found, userId) : null };
  },
  'POST /velko/mall/getOrderInfo': (call): Data<MallOrder> => ({ data: orderView(asParty(call), call.userId) }),
  'POST /velko/mall/getOrderAttr': (call): Data<OrderAttr> => ({ data: asParty(call).orderAttr }),
  'POST /velko/mall/getOrderAfterSales': (call): Data<Maybe<OrderAfterSales>> => ({
    data: asParty(call).afterSales ?? null,
  }),

  'POST /velko/mall/mark': taking(MAX_ORDER_BYTES, (call): void => {
    orders.update(asSeller(call).id, { notes: sized(call.body['notes'], 0, 100, '备注不能超过100字') });
  }),
  'POST /velko/mall/appoint': ({ userId, body }): void =>
    appoint(orderOfOwner(text(body['orderId']), userId), text(body['staffId'])),
  'POST /velko/mall/deleteOrder': (call): void => steps.hideOrder(asParty(call), call.userId),

  'POST /velko/mall/delivery': (call): void => {
    const [order, sent] = [asSeller(call), shipment(call.body)];
    steps.deliver(order, sent.waybillCode ? sent : refuse('请确认运单号'));
  },
  'POST /velko/mall/receipt': (call): void => steps.receive(asBuyer(call)),

  'POST /velko/mall/applyRefund': (call): void => steps.applyRefund(asBuyer(call)),
  'POST /velko/mall/cancelRefund': (call): void => steps.cancelRefund(asBuyer(call)),
  'POST /velko/mall/procRefund': (call): void =>
    (agrees(call) ? steps.agreeToRefund : steps.declineRefund)(asOwner(call)),

  'POST /velko/mall/applyReturn': (call): void => steps.applyReturn(asBuyer(call)),
  'POST /velko/mall/cancelReturn': (call): void => steps.cancelReturn(asBuyer(call)),
  'POST /velko/mall/procReturn': (call): void =>
    agrees(call)
      ? steps.agreeToReturn(asOwner(call), fullAddress(call.body['afterSales'], '请确认退货地址'))
      : steps.declineReturn(asOwner(call)),
  'POST /velko/mall/sendReturn': (call): void =>
    steps.sendReturn(asBuyer(call), shipment(nested(call.body['afterSales']))),
  'POST /velko/mall/completedReturn': (call): void => steps.completeReturn(asOwner(call)),
};

function wantsSales({ body }: Call): boolean {
  return !!filter(body['salesman']);
}

function listed(call: Call): Readonly<Order>[] {
  return wantsSales(call)
    ? soldBy(call.userId).filter((order) => !order.isHiddenFromOwner)
    : boughtBy(call.userId).filter((order) => !order.isHiddenFromBuyer);
}

function agrees({ body }: Call): boolean {
  return oneOf(body['asStatus'], ['1', '2']) === '2';
}

/** Of a sent line only these two count; name, picture and price are the stored SKU's. */
function wishes(sent: unknown): Wish[] {
  return (Array.isArray(sent) ? sent.map(nested) : []).map((line) => ({
    skuId: text(line['skuId']),
    num: wholeNumber(line['num'], 1, Number.MAX_SAFE_INTEGER, WRONG_QUANTITY_TEXT),
  }));
}

function fullAddress(sent: unknown, msg: string): OrderAttr {
  const part = (name: keyof OrderAttr) => sized(nested(sent)[name], 1, Infinity, msg);
  return {
    receiptName: part('receiptName'),
    receiptMobile: part('receiptMobile'),
    receiptAddress: part('receiptAddress'),
    receiptDetailAddress: part('receiptDetailAddress'),
  };
}

function shipment(sent: Fields): Shipment {
  const part = (name: keyof Shipment) => text(sent[name], 100).trim();
  return {
    logisticsCompany: part('logisticsCompany'),
    logisticsCode: part('logisticsCode'),
    waybillCode: part('waybillCode'),
  };
}
