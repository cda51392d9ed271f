import { describe, expect, it, vi } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { BalanceLogEntry, FinanceOrder } from '@/records/finance';
import type { MemberInfo, MembershipInfo, MembershipLabel } from '@/records/membership';
import { plans } from '../data/money/memberships';
import { act, apply, ask, cancelTask, chen, complete, evaluate, pass, queue } from '../data/questions/testing';
import { useStillClock, watchPurse } from '../data/questions/testing';
import { DAY } from '../frame/time';
import { LABELS } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { PLANS } from '../seeds/plan-table';
import { createSite } from '../site/site';
import { call, setUsableFen, smsCodeFor, usableFen, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const my = async (userId: string, query: object = {}) =>
  (await call<Data<MemberInfo[]>>(userId, 'GET /velko/member/my', query)).data;

it('leads from a user’s own memberships to the labels that they cover', async () => {
  const [{ memId }] = await my(PEOPLE.pupil.id, { state: '1' });
  const covered = await call<Data<MembershipLabel[]>>(PEOPLE.pupil.id, 'POST /velko/membership/getMembershipLabels', {
    id: `404,${memId}`,
  });
  expect(covered.data).toEqual([{ memId, labelId: LABELS.english.labelCode }]);
  expect(await my(PEOPLE.blankPupil.id)).toEqual([]);
});

it.each([
  ['has not begun', -30, '1'],
  ['is over', 400, '-2'],
])('does not count a membership that %s as in force', async (_, days, state) => {
  vi.setSystemTime(Date.now() + days * DAY);
  expect([await my(PEOPLE.pupil.id, { state: '1' }), await my(PEOPLE.pupil.id)]).toMatchObject([[], [{ state }]]);
});

const [buyer, stranger] = [PEOPLE.blankPupil.id, PEOPLE.secondPupil.id];
const site = createSite('.');

const order = (body: object = {}) =>
  call<Data<FinanceOrder>>(buyer, 'POST /velko/member/buy', {
    memId: PLANS.science.id,
    cycleType: 'm',
    renewFlag: '0',
    price: 0.01,
    ...body,
  });
const balancePay = (orderId: string, userId: string = buyer) =>
  call(userId, 'POST /velko/finance/balancePay', { orderId });
const refund = (id: string, userId: string = buyer) => call(userId, 'POST /velko/member/refund', { id });
const payOutside = (url: string) => site.request(url, { method: 'POST' });
const passDays = (days: number) => vi.setSystemTime(Date.now() + days * DAY);
/** The buyer's purchases, oldest first. */
const cycles = async () =>
  (await my(buyer))
    .map((row) => `${row.state} ${row.renewFlag} ${row.cycleBegin.slice(5, 10)} ${row.cycleEnd.slice(5, 10)}`)
    .reverse();

async function payUrl(out_trade_no: string): Promise<string> {
  const route = 'POST /velko/finance/alipayUnifiedOrder';
  return (await call<Data<{ orderUrl: string }>>(buyer, route, { out_trade_no })).data.orderUrl;
}

/** Pays with all that the buyer has, and answers the purchase's id. */
async function buy(renewFlag = '0'): Promise<string> {
  const { id, amount } = (await order({ renewFlag })).data;
  setUsableFen(buyer, amount * 100);
  await balancePay(id);
  return (await my(buyer))[0].id;
}

it.each([
  ['104,121', null, [PLANS.science, PLANS.primary, PLANS.unpriced]],
  ['101', '2', [PLANS.summer]],
  ['10', null, []],
])('finds the plans for any of the labels %s at level %s', async (ids, answererLevel, found) => {
  const answer = await call<Data<MembershipInfo[]>>(buyer, 'POST /velko/membership/search', { ids, answererLevel });
  expect(answer.data.map(({ title }) => title)).toEqual(found.map(({ title }) => title));
});

describe('buying', () => {
  it.each([
    [{ memId: '404' }, '不存在'],
    [{ memId: PLANS.summer.id }, '下架'],
    [{ memId: PLANS.unpriced.id }, '周期'],
    [{ cycleType: 'y' }, '周期'],
    [{ renewFlag: '1' }, '没有可续费'],
  ])('refuses %j', async (body, reason) => {
    expect((await order(body)).msg).toContain(reason);
    expect(await my(buyer)).toEqual([]);
  });

  it('takes the plan’s price once, and only from the buyer', async () => {
    setUsableFen(buyer, 200_00);
    const { id } = (await order()).data;
    expect([(await order()).data, (await balancePay(id, stranger)).code]).toEqual([{ id, amount: 60 }, 500]);
    const url = await payUrl(`RN${id}`);
    await Promise.all(Array.from({ length: 20 }, () => balancePay(id)));
    await payOutside(url);
    expect([usableFen(buyer), await my(buyer)]).toMatchObject([140_00, [{ state: '1', price: 60, initialPrice: 90 }]]);
    expect((await order()).msg).toContain('已生效');
  });

  it('lets no replaced order be paid, and none whose plan is off sale', async () => {
    setUsableFen(buyer, 500_00);
    const first = (await order()).data.id;
    const url = await payUrl(`BY${first}`);
    const second = (await order({ cycleType: 's' })).data.id;
    expect([(await balancePay(first)).code, (await payOutside(url)).status]).toEqual([500, 404]);
    plans.update(PLANS.science.id, { isOnSale: false });
    expect((await balancePay(second)).msg).toContain('下架');
    expect([usableFen(buyer), await my(buyer)]).toMatchObject([500_00, [{ state: '0', price: 168 }]]);
  });

  it('lets a renewal follow on, also one that is paid later as a plain purchase', async () => {
    vi.setSystemTime(new Date(2027, 0, 31, 12));
    await buy();
    await order({ renewFlag: '1' });
    await buy();
    expect(await cycles()).toEqual(['1 2 01-31 02-28', '1 1 02-28 03-28']);
    expect(await my(buyer, { state: '1' })).toHaveLength(1);
    vi.setSystemTime(new Date(2027, 4, 5, 12));
    await buy('1');
    expect(await cycles()).toEqual(['-2 2 01-31 02-28', '-2 2 02-28 03-28', '1 1 05-05 06-05']);
  });
});

describe('a refund', () => {
  it.each([
    { days: 14, asked: 0, fen: 60_00 },
    { days: 16, asked: 0, fen: 55_20 },
    { days: 16, asked: 2, fen: 39_20 },
    { days: 0, asked: 8, fen: 0 },
  ])('after $days days and $asked questions brings $fen fen as announced, once', async ({ days, asked, fen }) => {
    const id = await buy();
    passDays(days);
    const body = { labelCode: LABELS.maths.labelCode, answererLevel: 3 };
    await act(buyer, 'cancel', await ask(body, buyer));
    for (let count = 0; count < asked; count++) await call(buyer, 'POST /velko/questionsQueue/apply', body);
    expect(await my(buyer)).toMatchObject([{ refundable: fen / 100 }]);
    expect((await refund(id, stranger)).code).toBe(500);
    const answers = await Promise.all(Array.from({ length: 20 }, () => refund(id)));
    expect([answers.filter(({ code }) => code === 200).length, usableFen(buyer)]).toEqual([1, fen]);
  });

  it('gives back what an open question would have cost if nobody answers it, else pays the teacher as agreed', async () => {
    const id = await buy();
    const [answered, forgotten] = [await apply({}, buyer), await apply({}, buyer)];
    await queue(chen, 'grab', answered);
    await complete(chen, answered);
    const [purse, earned] = [watchPurse(buyer), watchPurse(chen)];
    await refund(id);
    expect(purse()).toEqual([56_00, 4_00, 0]);
    await Promise.all([evaluate(buyer, answered), cancelTask(buyer, forgotten)]);
    pass(0);
    expect([purse(), earned()]).toEqual([
      [58_00, 0, 0],
      [2_00, 0, 0],
    ]);
  });

  it('is explained by the wallet’s log, fee and held question included', async () => {
    const id = await buy();
    const answered = await apply({}, buyer);
    await queue(chen, 'grab', answered);
    await complete(chen, answered);
    await evaluate(buyer, answered);
    pass(16 * DAY);
    await apply({}, buyer);
    await refund(id);
    const { rows } = await call<Page<BalanceLogEntry>>(buyer, 'GET /velko/finance/loadUserBalanceLog');
    expect(rows.slice(0, 4).map(({ title, amount, frozen }) => [title, amount, frozen])).toEqual([
      ['数学提问', -2, 2],
      ['数学答疑（套餐内）', -2, undefined],
      ['退费手续费', -4.8, undefined],
      [`${PLANS.science.title}退费`, 60, undefined],
    ]);
    expect(new Set(rows.map((row) => row.id)).size).toBe(rows.length);
  });

  it('moves the waiting renewals up, and takes the mark of a renewal that is gone', async () => {
    vi.setSystemTime(new Date(2027, 0, 1, 12));
    const ids = [await buy(), await buy('1'), await buy('1'), await buy('1')];
    passDays(19);
    await refund(ids[1]);
    expect(usableFen(buyer)).toBe(60_00);
    expect((await cycles()).slice(2)).toEqual(['1 2 02-01 03-01', '1 1 03-01 04-01']);
    await refund(ids[0]);
    await refund(ids[3]);
    expect((await cycles())[2]).toBe('1 1 01-20 02-20');
  });
});

it('refunds no purchase that is not in force, and deletes only an own one that is over', async () => {
  const remove = (id: string, userId: string) => call(userId, 'POST /velko/member/delete', { id });
  const [held] = await my(PEOPLE.pupil.id);
  expect((await remove(held.id, PEOPLE.pupil.id)).code).toBe(500);
  const rows = await my(stranger);
  expect(rows.map(({ state }) => state)).toEqual(['0', '-1', '-2']);
  for (const { id } of rows) {
    expect([(await refund(id, stranger)).code, (await remove(id, buyer)).code]).toEqual([500, 500]);
    await remove(id, stranger);
  }
  expect(await my(stranger)).toMatchObject([{ state: '0' }]);
});

it.each(['logoff', 'bindingMobile'])('bars a %s that would leave it behind, until it is over', async (operation) => {
  const leave = () => call(buyer, `POST /velko/user/${operation}`, { mobile: stranger, code: smsCodeFor(stranger) });
  await buy();
  expect((await leave()).msg).toContain('套餐');
  passDays(32);
  expect((await leave()).code).toBe(200);
});
