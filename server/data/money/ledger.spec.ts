import { describe, expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { BalanceLogEntry, UserBalance } from '@/records/finance';
import { PEOPLE } from '../../seeds/people';
import { TASKS } from '../../seeds/task-table';
import { call, setUsableFen, smsCodeFor, usableFen, useSeededServer } from '../../testing';
import { openAccount } from '../accounts';
import { MARKETPLACE, frozen, heldFor, ofChannel, ofUser, onway, sumsOf, transfer, usable } from './ledger';
import type { Place, Transfer } from './ledger';
import { adoptOldSums, wallets } from './wallets';

useSeededServer();

const [payerId, payeeId] = [PEOPLE.blankPupil.id, PEOPLE.blankTeacher.id];
const [payer, payee] = [ofUser(payerId), ofUser(payeeId)];

/** Open questions that hold nothing yet. */
const [ASKED, ASKED_TOO, THIRD] = [TASKS.open.id, TASKS.parabola.id, TASKS.equation.id];

const move = (from: Place, to: Place, fen: number, more: Partial<Transfer> = {}) =>
  transfer({ from, to, fen, title: '测试', purpose: 'payment', subjectId: ASKED, ...more });
const logOf = async (userId: string, query = {}) =>
  (await call<Page<BalanceLogEntry>>(userId, 'GET /velko/finance/loadUserBalanceLog', query)).rows;

describe('a transfer', () => {
  it.each([
    ['more than is usable', usable(payer), 701, {}, '余额不足'],
    ['from an empty channel', usable(ofChannel('c1')), 1, {}, '余额不足'],
    ['more than is held for its question', frozen(payer), 101, {}, '余额不足'],
    ['what is held for another question', frozen(payer), 1, { subjectId: 'q3' }, '余额不足'],
    ['held money without its question', frozen(payer), 1, { subjectId: undefined }, 'held only'],
    ['a negative amount', usable(payer), -1, {}, "Can't"],
    ['half a fen', usable(payer), 0.5, {}, "Can't"],
    ['a fee above the amount', usable(payer), 5, { feeFen: 6 }, "Can't"],
  ])('of %s moves nothing', (_, from, fen, more, reason) => {
    setUsableFen(payerId, 1000);
    move(usable(payer), frozen(payer), 100);
    move(usable(payer), frozen(payer), 200, { subjectId: ASKED_TOO });
    expect(() => move(from, usable(payee), fen, more)).toThrow(reason);
    expect([sumsOf(payer), usableFen(payeeId)]).toEqual([{ usable: 700, frozen: 300, onway: 0 }, 0]);
  });

  it('shows in the logs where it changes usable money, after the fee', async () => {
    setUsableFen(payerId, 1000);
    const commissions = sumsOf(MARKETPLACE.holder).usable;
    move(usable(payer), frozen(payer), 310, { title: '提问' });
    move(usable(payer), onway(payee), 20, { title: '订单', subjectId: THIRD });
    expect(heldFor(ASKED)).toEqual([{ place: frozen(payer), fen: 310 }]);
    const { data } = await call<Data<UserBalance>>(payerId, 'GET /velko/finance/loadUserBalance');
    expect(data).toMatchObject({ balance: 9.8, usable: 6.7, frozen: 3.1, onway: 0 });

    move(frozen(payer), usable(payee), 310, { title: '答疑', feeFen: 30 });
    expect([heldFor(ASKED), sumsOf(MARKETPLACE.holder).usable - commissions]).toEqual([[], 30]);
    expect((await logOf(payerId)).map(({ amount }) => amount)).toEqual([-0.2, -3.1, 10]);
    expect((await logOf(payeeId)).map(({ amount, onway }) => [amount, onway])).toEqual([
      [2.8, undefined],
      [0, 0.2],
    ]);
    expect(await logOf(payeeId, { userId: payerId })).toMatchObject([{ types: '+', amount: 2.8, fee: 0.3 }, {}]);
  });
});

describe('an account that is left', () => {
  it.each([
    ['POST /velko/user/logoff', frozen],
    ['POST /velko/user/logoff', onway],
    ['POST /velko/user/bindingMobile', frozen],
    ['POST /velko/user/bindingMobile', onway],
  ] as const)('by %s holds no money back (%#)', async (route, part) => {
    move(MARKETPLACE, part(payer), 1);
    // Else its bare account would make way for this one.
    setUsableFen(payeeId, 1);
    expect((await call(payerId, route, { mobile: payeeId, code: smsCodeFor(payeeId) })).msg).toContain('冻结或在途');
  });

  it('shows the next owner of its number no row', async () => {
    setUsableFen(payerId, 500);
    move(usable(payer), usable(payee), 500);
    expect((await call(payerId, 'POST /velko/user/logoff')).code).toBe(200);
    openAccount(payerId);
    expect([await logOf(payerId), (await logOf(payeeId)).length]).toEqual([[], 1]);
  });
});

it('takes over the sums of an older data folder once', () => {
  wallets.update(payerId, { fen: 1234 });
  adoptOldSums();
  adoptOldSums();
  expect(usableFen(payerId)).toBe(1234);
});
