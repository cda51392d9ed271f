import { describe, expect, it, vi } from 'vitest';
import type { Page } from '@/records/api-response';
import { getOrderStateName, type MallOrder, type OrderCount } from '@/records/mall';
import { requireSku } from '../data/goods/skus';
import { heldFor, ofUser, statementOf } from '../data/money/ledger';
import { noticesOf } from '../data/notices';
import { orders } from '../data/orders/orders';
import {
  ADDRESS,
  PARCEL,
  buy,
  buyer,
  mall,
  owner,
  paidOrder,
  readOrder,
  staff,
  stranger,
} from '../data/orders/testing';
import { pass } from '../data/questions/testing';
import { DAY } from '../frame/time';
import { connectDevice, newsOf } from '../push/testing';
import { GOODS, SKUS } from '../seeds/goods-table';
import { ORDERS, type SeededOrder } from '../seeds/order-table';
import { PEOPLE } from '../seeds/people';
import { call, setUsableFen, usableFen, useSeededServer } from '../testing';

useSeededServer();

const pupil = PEOPLE.pupil.id;
const SOLD = { salesman: 'yes' };
const PRICE = 59_70;

/** Who takes a step, by which operation, and from which states it may be taken. */
const STEPS = {
  ship: ['owner', 'delivery', PARCEL, ['待发货']],
  receive: ['buyer', 'receipt', {}, ['待收货']],
  askRefund: ['buyer', 'applyRefund', {}, ['待发货']],
  withdrawRefund: ['buyer', 'cancelRefund', {}, ['退款-待处理', '退款-已拒绝']],
  grantRefund: ['owner', 'procRefund', { asStatus: '2' }, ['退款-待处理']],
  denyRefund: ['owner', 'procRefund', { asStatus: '1' }, ['退款-待处理']],
  askReturn: ['buyer', 'applyReturn', {}, ['待收货']],
  withdrawReturn: ['buyer', 'cancelReturn', {}, ['退货-已同意']],
  grantReturn: ['owner', 'procReturn', { asStatus: '2', afterSales: ADDRESS }, ['退货-待处理']],
  denyReturn: ['owner', 'procReturn', { asStatus: '1' }, ['退货-待处理']],
  sendBack: ['buyer', 'sendReturn', { afterSales: { waybillCode: 'YT7' } }, ['退货-已同意']],
  takeBack: ['owner', 'completedReturn', {}, ['退货-已寄回']],
} satisfies Record<string, ['buyer' | 'owner', string, object, string[]]>;

type Step = keyof typeof STEPS;

function take(step: Step, id: string, userId: string = STEPS[step][0] === 'buyer' ? buyer : owner) {
  return mall(userId, STEPS[step][1], { id, ...STEPS[step][2], ...SOLD });
}

async function orderAfter(...steps: Step[]): Promise<string> {
  const id = await paidOrder();
  for (const step of steps) expect((await take(step, id)).code, step).toBe(200);
  return id;
}

const list = (userId: string, body: object = {}) =>
  call<Page<MallOrder>>(userId, 'POST /velko/mall/myOrder', { pageSize: 10, status: '', title: '', ...body });
const counts = async (userId: string, body: object = {}) =>
  (await mall<OrderCount[]>(userId, 'groupCount', body)).data
    .map(({ status, total }) => `${status}:${total}`)
    .join(' ');

describe('the steps of an order', () => {
  it.each<[Step[], string, 'owner' | 'buyer' | 'on the way']>([
    [['ship'], '待收货', 'on the way'],
    [['ship', 'receive'], '已完成', 'owner'],
    [['askRefund', 'denyRefund'], '退款-已拒绝', 'on the way'],
    [['askRefund', 'denyRefund', 'withdrawRefund', 'askRefund', 'grantRefund'], '退款-已完成', 'buyer'],
    [['askRefund', 'withdrawRefund', 'ship', 'askReturn', 'denyReturn'], '退货-已拒绝', 'owner'],
    [['ship', 'askReturn', 'grantReturn', 'sendBack'], '退货-已寄回', 'on the way'],
    [['ship', 'askReturn', 'grantReturn', 'sendBack', 'takeBack'], '退货-已完成', 'buyer'],
    [['ship', 'askReturn', 'grantReturn', 'withdrawReturn', 'receive'], '已完成', 'owner'],
  ])('%j end as %s, the money: %s', async (steps, name, moneyAt) => {
    const before = { buyer: usableFen(buyer) - PRICE, owner: usableFen(owner) };
    const id = await orderAfter(...steps);
    const gains = { buyer: usableFen(buyer) - before.buyer, owner: usableFen(owner) - before.owner };
    expect(getOrderStateName(await readOrder(buyer, id))).toBe(name);
    const sums = { ...gains, 'on the way': heldFor(id)[0]?.fen ?? 0 };
    expect(sums).toEqual({ buyer: 0, owner: 0, 'on the way': 0, [moneyAt]: PRICE });
    expect(requireSku(SKUS.notebook.id).stock).toBe(moneyAt === 'buyer' ? 120 : 117);
    if (moneyAt !== 'on the way')
      expect(statementOf(ofUser({ buyer, owner }[moneyAt])).at(-1)?.booking.title).toContain('错题本套装');
  });

  it.each<[Step[], string, number]>([
    [[], '退款-已完成', PRICE],
    [['askRefund'], '退款-已完成', PRICE],
    [['ship'], '已完成', 0],
    [['ship', 'askReturn'], '退货-已完成', PRICE],
    [['ship', 'askReturn', 'grantReturn'], '已完成', 0],
    [['ship', 'askReturn', 'grantReturn', 'sendBack'], '退货-已完成', PRICE],
  ])('%j and then nothing for 15 days end as %s, with %i fen back for the buyer', async (steps, name, back) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const id = await paidOrder();
    const rest = usableFen(buyer);
    for (const step of steps) {
      pass(14 * DAY);
      expect((await take(step, id)).code, step).toBe(200);
    }
    pass(14 * DAY);
    expect(heldFor(id)).toMatchObject([{ fen: PRICE }]);
    for (const days of [1, 15]) {
      pass(days * DAY);
      expect([getOrderStateName(await readOrder(buyer, id)), usableFen(buyer) - rest, heldFor(id)]).toEqual([
        name,
        back,
        [],
      ]);
    }
    const news = [buyer, owner].map((userId) => noticesOf(userId).at(-1)?.content);
    const outcome = back ? '59.7元已退回买家的钱包余额' : '货款已付给卖家';
    expect(news).toEqual(Array(2).fill(expect.stringContaining(outcome)));
  });

  it.each<[Step[], string, string]>([
    [['ship'], '卖家已发货', '请在15天内确认收货或申请退货'],
    [['askRefund', 'denyRefund'], '卖家拒绝了退款', '撤消申请后卖家才能发货'],
    [['askRefund', 'grantRefund'], '退款已到账', '59.7元已退回您的钱包余额'],
    [['ship', 'askReturn', 'grantReturn'], '卖家同意退货', '请在15天内寄回'],
    [['ship', 'askReturn', 'denyReturn'], '卖家拒绝了退货', '货款已付给卖家'],
    [['ship', 'askReturn', 'grantReturn', 'sendBack', 'takeBack'], '退款已到账', '59.7元已退回您的钱包余额'],
    [['askRefund', 'withdrawRefund'], '买家撤消了退款申请', '请在15天内发货'],
    [['ship', 'askReturn', 'grantReturn', 'sendBack'], '买家已寄回商品', '请在15天内确认收货并退款'],
  ])('the last of %j is told to the other side once, at once and in a notice', async (steps, event, advice) => {
    const last = steps.at(-1)!;
    const id = await orderAfter(...steps.slice(0, -1));
    const other = STEPS[last][0] === 'buyer' ? owner : buyer;
    expect(await newsOf(() => take(last, id), other)).toEqual({
      codes: [200, 500],
      news: [`${event}：错题本套装`, expect.stringContaining(advice)],
    });
  });

  it('a refused refund that its buyer leaves alone is closed after 15 days, and the order waits to be shipped', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    setUsableFen(buyer, 2 * PRICE);
    const [id, other] = [await orderAfter('askRefund', 'denyRefund'), await orderAfter('askRefund', 'denyRefund')];
    const rest = usableFen(buyer);
    pass(15 * DAY);
    expect([getOrderStateName(await readOrder(buyer, id)), usableFen(buyer) - rest]).toEqual(['待发货', 0]);
    expect(noticesOf(buyer).at(-1)?.title).toContain('退款申请已关闭');
    expect(noticesOf(owner).at(-1)?.content).toContain('在15天内发货');
    expect((await take('ship', id)).code).toBe(200);
    pass(15 * DAY);
    const states = [id, other].map((id) => getOrderStateName(orders.get(id)!));
    expect([states, usableFen(buyer) - rest]).toEqual([['已完成', '退款-已完成'], PRICE]);
  });

  it.each(Object.keys(STEPS) as Step[])('%s is refused in every other state and to everybody else', async (step) => {
    const [side, , , from] = STEPS[step];
    const [actor, other] = side === 'buyer' ? [pupil, owner] : [owner, pupil];
    for (const seeded of Object.values<SeededOrder>(ORDERS)) {
      const [before, state] = [orders.get(seeded.id), getOrderStateName(seeded)];
      for (const userId of [other, stranger]) expect((await take(step, seeded.id, userId)).code, state).toBe(500);
      expect(orders.get(seeded.id)).toEqual(before);
      const { msg } = await take(step, seeded.id, actor);
      expect(msg).toBe((from as string[]).includes(state) ? '操作成功' : `订单当前为“${state}”，不能进行此操作`);
    }
  });

  it.each<[Step[], Step, Step]>([
    [[], 'ship', 'askRefund'],
    [['askRefund'], 'grantRefund', 'withdrawRefund'],
    [['askRefund'], 'withdrawRefund', 'grantRefund'],
    [['ship'], 'receive', 'receive'],
  ])('after %j, of %s and %s at once one wins', async (steps, first, second) => {
    const id = await orderAfter(...steps);
    const answers = await Promise.all([take(first, id), take(second, id)]);
    expect(answers.map(({ code }) => code).sort()).toEqual([200, 500]);
  });

  it('pays back to the wallet what was paid outside', async () => {
    const before = usableFen(pupil);
    await take('grantRefund', ORDERS.refundAsked.id);
    expect(usableFen(pupil) - before).toBe(25_60);
  });

  it('needs a waybill to ship and a whole address to agree to a return, and stores both parcels', async () => {
    const id = await paidOrder();
    expect((await mall(owner, 'delivery', { id, ...PARCEL, waybillCode: ' ' })).msg).toBe('请确认运单号');
    for (const step of ['ship', 'askReturn'] as const) await take(step, id);
    const afterSales = { ...ADDRESS, receiptAddress: '' };
    expect((await mall(owner, 'procReturn', { id, asStatus: '2', afterSales })).msg).toBe('请确认退货地址');
    await take('grantReturn', id);
    await mall(buyer, 'sendReturn', { id, afterSales: { waybillCode: 'YT7', receiptName: '别人' } });
    expect((await mall(owner, 'getOrderAfterSales', { id })).data).toMatchObject({ ...ADDRESS, waybillCode: 'YT7' });
    expect(await readOrder(buyer, id)).toMatchObject({ ...PARCEL, deliveryTime: expect.any(String) });
  });

  it('tells the owner of every application, which keeps nothing of an earlier one', async () => {
    const { texts } = connectDevice(owner);
    const id = await orderAfter('askRefund', 'withdrawRefund', 'ship', 'askReturn', 'grantReturn', 'withdrawReturn');
    await Promise.all([take('askReturn', id), take('askReturn', id)]);
    expect(texts.filter((text) => text.includes('aftercare'))).toHaveLength(3);
    expect((await readOrder(owner, id)).asStatus).toBe('0');
    expect((await mall(buyer, 'getOrderAfterSales', { id })).data).toBeNull();
  });
});

describe('lists', () => {
  it('count each side in the order of what waits for it', async () => {
    expect(await counts(pupil)).toBe('3:2 2:2 7:5 6:3 1:1 4:3 5:1');
    expect(await counts(owner, SOLD)).toBe('2:2 6:3 7:5 3:2 1:1 4:3 5:1');
    expect([await counts(owner), await counts(pupil, SOLD), await counts(staff, SOLD)]).toEqual(['', '', '']);
  });

  it('page the newest first, by status and part of the title', async () => {
    const [first, second] = [await list(pupil), await list(pupil, { pageNum: 2 })];
    expect([...first.rows, ...second.rows].map(({ id }) => id)).toEqual(Object.values(ORDERS).map(({ id }) => id));
    const { rows, total } = await list(owner, { ...SOLD, status: '6,7', title: '错题' });
    expect([total, rows[0]]).toMatchObject([3, { id: ORDERS.returnAsked.id, skuList: [{ num: 1 }] }]);
  });

  it('lose a deleted order for its deleter alone; a running one stays and an unpaid one is cancelled', async () => {
    const [running, { data: unpaid }] = [await paidOrder(), await buy()];
    for (const userId of [buyer, owner])
      expect((await mall(userId, 'deleteOrder', { id: running })).msg).toContain('进行中');
    await mall(buyer, 'deleteOrder', { id: unpaid });
    expect([await counts(buyer), (await list(buyer)).total]).toEqual(['2:1', 1]);
    expect((await list(owner, SOLD)).rows[0]).toMatchObject({ id: unpaid, status: '5' });

    await mall(owner, 'deleteOrder', { id: ORDERS.returnRefused.id });
    const returns = { status: '7' };
    expect([(await list(owner, { ...SOLD, ...returns })).total, (await list(pupil, returns)).total]).toEqual([4, 5]);
  });
});

describe('people', () => {
  const search = (userId: string, customerId: string = buyer) =>
    mall<MallOrder | null>(userId, 'searchOrder', { goodsId: GOODS.product.id, customerId, status: '2' });

  it.each(['getOrderInfo', 'getOrderAttr', 'getOrderAfterSales', 'deleteOrder'])(
    '%s knows no order for staff who are not appointed, nor for strangers',
    async (name) => {
      for (const userId of [staff, stranger])
        expect((await mall(userId, name, { id: ORDERS.returned.id, ...SOLD })).msg).toBe('订单不存在');
    },
  );

  it('staff find the newest paid order, mark it and ship it, but decide nothing', async () => {
    expect((await search(staff, pupil)).data).toBeNull();
    const one = { price: 19.9, skuList: [{ skuId: SKUS.notebook.id, num: 1 }] };
    const [, id] = [await paidOrder(buyer, one), await paidOrder(), await buy()];
    await mall(staff, 'mark', { id, notes: '加急', price: 1, status: '4' });
    expect((await search(staff)).data).toMatchObject({ id, notes: '加急', price: 59.7, orderAttr: ADDRESS });
    for (const userId of [buyer, stranger]) {
      expect((await search(userId)).code).toBe(500);
      expect((await mall(userId, 'mark', { id, notes: '' })).code).toBe(500);
    }
    await take('askRefund', id);
    expect((await take('grantRefund', id, staff)).code).toBe(500);
    await take('withdrawRefund', id);
    expect((await take('ship', id, staff)).code).toBe(200);
    await take('askReturn', id);
    await mall(owner, 'appoint', { orderId: id, staffId: staff });
    expect((await take('denyReturn', id, staff)).msg).toBe('只有卖家可以进行此操作');
  });

  it('a buyer never gets the notes, not even as staff of the goods', async () => {
    const id = await paidOrder(staff);
    await mall(owner, 'mark', { id, notes: '难缠' });
    expect((await readOrder(owner, id)).notes).toBe('难缠');
    const seen = [await readOrder(staff, id), await list(staff), await search(staff, staff)];
    expect(JSON.stringify(seen)).not.toContain('难缠');
    expect((await take('ship', id, staff)).code).toBe(500);
  });
});
