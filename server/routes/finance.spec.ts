import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { BalanceLogEntry, UserBalance } from '@/records/finance';
import { api } from '../api';
import { startSession } from '../data/login/sessions';
import { MARKETPLACE, frozen, ofUser, transfer, usable } from '../data/money/ledger';
import { RULES } from '../data/money/payments';
import { openTrade, type TradeRules } from '../data/money/trades';
import { refuse } from '../frame/operation';
import { settings } from '../frame/settings';
import { PEOPLE } from '../seeds/people';
import { TASKS } from '../seeds/task-table';
import { createSite } from '../site/site';
import { call, setUsableFen, usableFen, useSeededServer } from '../testing';

useSeededServer();

const site = createSite('.');
const [poor, rich, teacher] = [PEOPLE.pupilWithoutMoney.id, PEOPLE.pupil.id, PEOPLE.teacher.id];
const ORDER_ROUTES = [
  ['POST /velko/finance/alipayUnifiedOrder', 'orderUrl'],
  ['POST /velko/wx/unifiedOrder/app', 'payUrl'],
  ['POST /velko/finance/unifiedQR', 'codeUrl'],
] as const;

const deposit = (amount: unknown, more = {}, userId: string = poor) =>
  call<Data<{ id: string }>>(userId, 'POST /velko/finance/deposit', { amount, channel: 'alipay', ...more });
const topUp = async (amount = 12.34) => `CZ${(await deposit(amount)).data.id}`;
/** Sends the trade number under both its names, and an amount that must not count. */
const about = (route: Parameters<typeof call>[1], number: string, userId: string = poor) =>
  call<Data<Record<string, string>>>(userId, route, {
    out_trade_no: number,
    orderId: number,
    channel: 'alipay',
    amount: 9999,
  });
const check = async (number: string) => (await about('POST /velko/finance/checkPay', number)).msg;
const payUrl = async (number: string) => (await about(ORDER_ROUTES[0][0], number)).data['orderUrl'];
const pay = (url: string) => site.request(url, { method: 'POST', headers: { accept: 'application/json' } });
const twentyTimes = <T>(send: () => T) => Promise.all(Array.from({ length: 20 }, send));
const logOf = async (userId: string) =>
  (await call<Page<BalanceLogEntry>>(userId, 'GET /velko/finance/loadUserBalanceLog', { pageSize: 99 })).rows;

function useSettings(changes: Partial<typeof settings>): void {
  const before = { ...settings };
  onTestFinished(() => void Object.assign(settings, before));
  Object.assign(settings, changes);
}

describe('a top-up', () => {
  it.each([0, -1, 0.001, 100000.01, '', null, 'abc', [5]])('of %j is refused', async (amount) => {
    expect((await deposit(amount)).msg).toBe('请输入正确的充值金额');
  });

  it.each([
    [0.01, 1],
    ['19.90', 1990],
    [100000, 100000_00],
  ])('of %j brings %i fen', async (amount, fen) => {
    await pay(await payUrl(`CZ${(await deposit(amount)).data.id}`));
    expect(usableFen(poor)).toBe(fen);
  });

  it('of an unknown channel is refused', async () => {
    expect((await deposit(5, { userType: 'CHL', userId: 'nowhere' })).msg).toBe('频道不存在');
  });

  it.each(ORDER_ROUTES)('by %s is paid once, by a POST to its address alone', async (route, field) => {
    const number = await topUp();
    const url = (await about(route, number)).data[field];
    expect(url).toMatch(/^http:\/\/localhost\/dev\/pay\/[\w-]{20,}$/);
    expect(await (await site.request(url)).text()).toMatch(new RegExp(`不会扣款.*${number}.*12\\.34.*模拟付款`, 's'));
    await site.request(url, { method: 'HEAD' });
    expect([await check(number), usableFen(poor)]).toEqual(['未查询到支付', 0]);

    const answers = await twentyTimes(async () => (await pay(url)).json());
    expect(answers.filter(({ code }) => code === 200)).toHaveLength(1);
    expect(await logOf(poor)).toMatchObject([{ title: '充值（模拟）', types: '+', amount: 12.34 }]);
    expect([await check(number), (await about(route, number)).msg]).toEqual(['操作成功', '订单已支付']);
  });

  it('is known only to its payer, and only under its own prefix', async () => {
    const number = await topUp();
    for (const route of [...ORDER_ROUTES.map(([route]) => route), 'POST /velko/finance/checkPay'] as const) {
      const answers = [about(route, number, rich), about(route, number.replace('CZ', 'BY')), about(route, 'CZ999')];
      for (const { msg } of await Promise.all(answers)) expect(msg).toBe('订单不存在');
    }
    expect((await about('POST /velko/finance/balancePay', number.slice(2), rich)).msg).toBe('订单不存在');
    expect((await pay('/dev/pay/unknown')).status).toBe(404);
  });

  it('is not paid from the balance', async () => {
    const { data } = await deposit(5, {}, rich);
    expect((await about('POST /velko/finance/balancePay', data.id, rich)).msg).toBe('充值不能使用余额支付');
  });
});

describe('an order that the balance may pay', () => {
  /** An order of 60 yuan under made-up rules, whose payer has `fen`. */
  async function order(fen: number, rules: Partial<TradeRules> = {}) {
    const before = RULES.BY;
    onTestFinished(() => void (RULES.BY = before));
    RULES.BY = { booking: () => ({ to: MARKETPLACE, title: '测试', purpose: 'payment' }), ...rules };
    setUsableFen(poor, fen);
    const { id } = openTrade('BY', poor, 60_00);
    const url = await payUrl(`RN${id}`);
    return {
      number: `BY${id}`,
      byBalance: () => about('POST /velko/finance/balancePay', id),
      outside: async () => (await pay(url)).json(),
    };
  }

  it.each([
    ['byBalance', 'outside', 140_00],
    ['outside', 'byBalance', 200_00],
  ] as const)('paid %s takes nothing more, also not %s', async (first, second, rest) => {
    const onPaid = vi.fn();
    const ways = await order(200_00, { onPaid });
    await twentyTimes(() => ways[first]());
    await twentyTimes(() => Promise.all([ways[second](), ways[first]()]));
    expect([usableFen(poor), onPaid.mock.calls.length]).toEqual([rest, 1]);
    expect([(await ways.byBalance()).code, await check(ways.number)]).toEqual([200, '操作成功']);
  });

  it('stays unpaid on too little money', async () => {
    const { number, byBalance } = await order(59_99);
    expect([(await byBalance()).msg, await check(number)]).toEqual(['余额不足', '未查询到支付']);
  });

  it.each(['obstacle', 'onPaid'] as const)('takes nothing when its kind says no in %s', async (step) => {
    const { number, byBalance, outside } = await order(200_00);
    Object.assign(RULES.BY!, { [step]: () => (step === 'obstacle' ? '已售完' : refuse('已售完')) });
    expect([(await byBalance()).msg, (await outside()).msg]).toEqual(['已售完', '已售完']);
    expect([usableFen(poor), await check(number)]).toEqual([200_00, '未查询到支付']);
  });
});

describe('the simulated payment', () => {
  it('is closed to who comes through a proxy, under whatever name', async () => {
    const url = await payUrl(await topUp());
    const headers = { 'x-forwarded-for': '192.168.1.5' };
    const passedOn = () => site.request(url, { method: 'POST', headers });
    expect((await passedOn()).status).toBe(404);
    useSettings({ simulatedPayments: true });
    expect((await passedOn()).status).toBe(200);
  });

  it('is named with https where a proxy offers that, or the app wouldn’t know it', async () => {
    const headers = { authorization: `Bearer ${startSession(poor)}`, 'x-forwarded-proto': 'https' };
    const body = JSON.stringify({ out_trade_no: await topUp() });
    const response = await api.request('/velko/finance/alipayUnifiedOrder', { method: 'POST', headers, body });
    expect((await response.json()).data.orderUrl).toMatch(/^https:/);
  });

  it('is closed on a server that others can reach, unless the setting opens it', async () => {
    const number = await topUp();
    const url = await payUrl(number);
    expect((await pay(url.replace('localhost', 'rebound.example.com'))).status).toBe(404);
    useSettings({ host: '0.0.0.0' });
    for (const [route] of ORDER_ROUTES) expect((await about(route, number)).msg).toBe('本地服务未开启模拟支付');
    expect([(await site.request(url)).status, (await pay(url)).status, usableFen(poor)]).toEqual([404, 404, 0]);

    settings.simulatedPayments = true;
    await pay(await payUrl(number));
    expect(usableFen(poor)).toBe(1234);
  });
});

it('counts only usable money as enough', async () => {
  const hold = { from: usable(ofUser(rich)), to: frozen(ofUser(rich)), fen: usableFen(rich) - 30 };
  transfer({ ...hold, title: '提问', purpose: 'hold', subjectId: TASKS.open.id });
  const answers = [0.1 * 3, 0.31, undefined].map((amount) => call(rich, 'POST /velko/finance/isEnough', { amount }));
  expect((await Promise.all(answers)).map(({ code }) => code)).toEqual([200, 500, 500]);
});

describe('a cash-out', () => {
  const cashout = (more: object) =>
    call(teacher, 'POST /velko/finance/cashout', { amount: 1, accNo: 'chen@example.com', accName: '陈明', ...more });
  const wallet = async () => (await call<Data<UserBalance>>(teacher, 'GET /velko/finance/loadUserBalance')).data;

  it.each([
    [{ amount: 0 }, '请输入正确的提现金额'],
    [{ amount: -5 }, '请输入正确的提现金额'],
    [{ amount: 1.005 }, '请输入正确的提现金额'],
    [{ amount: 1286.51 }, '余额不足'],
    [{ accNo: ' ' }, '请填写提现账号'],
    [{ accName: '' }, '请填写真实姓名'],
    [{ userId: rich }, '只能提现自己的余额'],
  ])('with %j changes nothing', async (more, msg) => {
    expect((await cashout(more)).msg).toBe(msg);
    expect(await wallet()).toMatchObject({ usable: 1286.5, bindingNo: '' });
  });

  it('leaves the books, and keeps the account', async () => {
    await cashout({ amount: 10.5, userId: null });
    expect(await wallet()).toMatchObject({ usable: 1276, bindingNo: 'chen@example.com', bindingName: '陈明' });
    expect((await logOf(teacher))[0]).toMatchObject({ title: '提现（模拟）', types: '-' });
  });
});
