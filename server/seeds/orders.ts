/*
 * Turns the rows of ORDERS into stored orders, each with a trade and, once paid, the transfers,
 * parcels and times that its status calls for. Addresses come first because the orders carry them;
 * the appraisals and the chat come last because they update stored orders by id. Later events are
 * dated as offsets from an order's createTime, so a row must be old enough for its last event to
 * lie in the past.
 */
import type { ChatContent } from '@/records/chat';
import type { OrderAttr, Shipment } from '@/records/mall';
import { addresses } from '../data/addresses';
import { dictionary } from '../data/dictionaries';
import { addAppraisal } from '../data/goods/appraisals';
import { requireGoods } from '../data/goods/goods';
import { OUTSIDE, ofUser, transfer, usable } from '../data/money/ledger';
import { openTrade } from '../data/money/trades';
import { PAYING_TIME, newOrder, paymentOf, totalOf } from '../data/orders/buying';
import { chatLines, chatSessions } from '../data/orders/chat';
import { orders, type Order } from '../data/orders/orders';
import { payBack, payOwner, paymentFor } from '../data/orders/price';
import { HOUR, MINUTE, timeOf, timeText } from '../frame/time';
import { ORDERS, ORDER_CHAT, type SeededOrder } from './order-table';
import { PEOPLE } from './people';
import { seedPicture } from './seed-files';

const { pupil, teacher } = PEOPLE;

/**
 * Both orders have status 4. The third row of that status, unappraised, is left out on purpose of
 * its evaluationStatus, which only a row listed here gets set to 1.
 */
const APPRAISALS: [SeededOrder, grade: number, txt: string][] = [
  [ORDERS.appraisedEarlier, 5, '左边抄题，右边写错因，翻起来一目了然。已经用完一本了。'],
  [ORDERS.appraised, 4, '圆规很稳，画辅助线不打滑。盒子要是再结实一点就好了。'],
];

export function seedOrders(): void {
  const home = seedAddress(pupil, '1', '西湖区', '文三路88号桂花苑3幢502室');
  seedAddress(pupil, '0', '拱墅区', '运河东路16号青禾中学传达室');
  const shop = seedAddress(teacher, '1', '上城区', '清泰街120号2单元301室');
  // The table is newest first, so it is reversed to store the oldest order first.
  for (const seeded of Object.values<SeededOrder>(ORDERS).toReversed()) seedOrder(seeded, home, shop);
  for (const [{ id }, grade, txt] of APPRAISALS) {
    const order = orders.update(id, { evaluationStatus: '1' });
    const content = JSON.stringify({ picArr: [], videoUrl: null, txt });
    const createTime = after(order, 96 * HOUR);
    addAppraisal({ goodsId: order.goodsId, userId: pupil.id, orderId: id, grade, content, createTime });
  }
  seedChat();
}

/**
 * Stores the address and returns it in the form an order carries, with province, city and area
 * joined. The phone number is 139 followed by the id from its fourth character on, so the id has
 * to be a mobile number.
 */
function seedAddress(user: { id: string; name: string }, kinds: '0' | '1', area: string, address: string): OrderAttr {
  const [province, city, tel] = ['浙江省', '杭州市', `139${user.id.slice(3)}`];
  addresses.add({ userId: user.id, liaison: user.name, tel, province, city, area, address, kinds });
  const receiptAddress = province + city + area;
  return { receiptName: user.name, receiptMobile: tel, receiptAddress, receiptDetailAddress: address };
}

/**
 * Everybody's usable money ends where it began: what came back was paid from the balance and the rest outside, and the
 * teacher has cashed out what he earned.
 */
function seedOrder({ id, status, asStatus, hours, lines }: SeededOrder, home: OrderAttr, shop: OrderAttr): void {
  const wishes = lines.map(([sku, num]) => ({ skuId: sku.id, num }));
  const [fen, createTime] = [totalOf(wishes), timeText(Date.now() - hours * HOUR)];
  const isPaidBack = asStatus === '9';
  // Undefined for the rows that were never paid, which also makes them return early below, before
  // any ledger entry.
  const paidBy = status === '1' || status === '5' ? undefined : isPaidBack ? 'balance' : 'alipay';
  // The trade takes the row's id, and the order made from it is updated by that same id from here
  // on.
  const trade = openTrade('BG', pupil.id, fen, '', { id, createTime, paidBy });
  const order = orders.add({ ...newOrder(trade, requireGoods(lines[0][0].goodsId), wishes, home), status, asStatus });
  if (status === '5') orders.update(id, { cancelTime: after(order, PAYING_TIME) });
  if (!paidBy) return;

  // The payTime stands after the spread so that it wins over one from paymentOf.
  const { payTime } = orders.update(id, { ...paymentOf(trade), payTime: after(order, MINUTE) });
  const from = isPaidBack ? usable(ofUser(pupil.id)) : OUTSIDE;
  transfer({ ...paymentFor(order), from, fen, subjectId: id, createTime: payTime });
  // Status 6 gets no parcel. The youngest row that does is 49 hours old, so a delivery after 22
  // hours is already past.
  if (['3', '4', '7'].includes(status)) orders.update(id, { ...parcel(+id), deliveryTime: after(order, 22 * HOUR) });
  if (status === '7' && asStatus === '2') orders.update(id, { afterSales: shop });
  // The way back needs a waybill of its own, hence the 100: order 9000510 goes out under the
  // number 9000510 and returns under 9000610, beyond the ids of the table.
  if (status === '7' && (asStatus === '3' || isPaidBack))
    orders.update(id, { afterSales: { ...shop, ...parcel(+id + 100) } });
  if (status === '4') orders.update(id, { evaluationTime: after(order, 72 * HOUR) });

  if (isPaidBack) payBack(order, after(order, (status === '6' ? 2 : 168) * HOUR));
  // A refused return pays the teacher just as a completed order does. payOwner goes first, since
  // the cash-out 23 hours later takes the full sum from his usable money.
  if (status === '4' || (status === '7' && asStatus === '1')) {
    payOwner(order, after(order, 72 * HOUR));
    const cashOut = { title: '提现（模拟）', purpose: 'cash-out', createTime: after(order, 95 * HOUR) } as const;
    transfer({ ...cashOut, from: usable(ofUser(teacher.id)), to: OUTSIDE, fen });
  }
}

function seedChat(): void {
  const order = orders.update(ORDER_CHAT.id, { handlerId: teacher.id });
  // Minutes count from the order's creation. The promise to ship comes at 1205, or 20 hours and 5
  // minutes, before the delivery at 22 hours.
  const lines: [minutes: number, from: { id: string }, ChatContent, unreadBy: string[]][] = [
    [12, pupil, { txt: '陈老师，这个错题本能贴得下整道大题吗？' }, []],
    [31, teacher, { txt: '可以的，一页正好贴一道，下面还能写订正。' }, []],
    [36, pupil, { txt: '像这样带图的也行吗？', pic: seedPicture('problem-parabola.webp') }, []],
    [1205, teacher, { txt: '没问题。今天就寄出，过两天能到。' }, [pupil.id]],
    [1206, pupil, { txt: '老师，寄的时候能多放一张订正贴纸吗？' }, [teacher.id]],
  ];
  chatSessions.add({ id: order.id, createTime: after(order, 10 * MINUTE) });
  for (const [minutes, from, content, unreadBy] of lines) {
    const createTime = after(order, minutes * MINUTE);
    chatLines.add({ orderId: order.id, fromUserId: from.id, content: JSON.stringify(content), unreadBy, createTime });
  }
}

/** A carrier and a waybill number of its own for every number. */
function parcel(number: number): Shipment {
  // The remainder always picks an existing carrier, but an empty list would make the destructuring
  // throw. Order 9000506 gets the carrier's dictValue followed by 731174105922.
  const carriers = dictionary('FREIGHT_LIST');
  const { dictLabel, dictValue } = carriers[number % carriers.length];
  return { logisticsCompany: dictLabel, logisticsCode: dictValue, waybillCode: `${dictValue}${number * 81_237}` };
}

function after({ createTime }: Order, time: number): string {
  return timeText(timeOf(createTime) + time);
}
