/*
 * Crashes the server at chosen points and checks that questions, lessons and orders still end in
 * the right state with the right money. Each test first notes the wallets through watchMoney, then
 * creates its questions or orders, calls crash, in places with a span of time, and polls until
 * states and balances have settled. All expected amounts are fen, counted from that first note and
 * not from the previous check.
 */
import type { Data, Page } from '@/records/api-response';
import type { BalanceLogEntry } from '@/records/finance';
import { HOUR, MINUTE } from '../server/frame/time';
import type { MallOrder } from '@/records/mall';
import { GOODS, SKUS } from '../server/seeds/goods-table';
import { walletOf } from './support/asking';
import { ask, connectPushes, questionOf, type Person } from './support/dispatch';
import { PEOPLE, expect, test } from './support/fixtures';
import { attend, takenQuestion } from './support/lesson';
import type { LocalServer } from './support/local-server';

const { pupil, teacher } = PEOPLE;

/** Answers a wait for how a person's money has changed since, which the wallet's log must explain. */
async function watchMoney(server: LocalServer, person: Person) {
  // Whole fen, because a sum of yuan as floating-point numbers is seldom exact and toEqual
  // compares exactly: 19.9 yuan become 1990.
  const fen = async () => {
    const { usable, frozen, onway } = await walletOf(server, person);
    const log = await server.ok<Page<BalanceLogEntry>>(
      person.id,
      'GET /velko/finance/loadUserBalanceLog?pageSize=1000',
    );
    const logged = log.rows.reduce((sum, { amount }) => sum + amount, 0);
    return [usable, frozen, onway, logged].map((yuan) => Math.round(yuan * 100));
  };
  const before = await fen();
  const changes = async () => (await fen()).map((now, index) => now - before[index]);
  // Usable stands twice in the expected list: the sum of the log must change by as much as the
  // usable money, so a change without its entry fails. Whatever the caller leaves out must not
  // have changed.
  return ({ usable = 0, frozen = 0, onway = 0 }) => expect.poll(changes).toEqual([usable, frozen, onway, usable]);
}

const expectState = (server: LocalServer, id: string, state: string) =>
  expect.poll(() => questionOf(server, pupil, id)).toMatchObject({ state });

test('after a crash one search is taken, and one that nobody follows returns its price', async ({ server }) => {
  const expectHers = await watchMoney(server, pupil);
  // The array awaits its elements in order, so the second question is asked only when the first
  // has been answered for.
  const [forgotten, taken] = [await ask(server, pupil), await ask(server, pupil)];
  await server.crash();
  await expectHers({ usable: -400, frozen: 400 });

  const device = await connectPushes(server, teacher.id);
  await expect(() => server.ok(teacher.id, 'POST /velko/questions/grab', { id: taken })).toPass();
  await device.endAsync();
  await server.crash(HOUR);
  await Promise.all([expectState(server, forgotten, '-1'), expectState(server, taken, '-2')]);
  // No amounts means that the 400 fen which were frozen for the two questions are usable again.
  await expectHers({});
});

test('a lesson and its settlement are paid once, and not for the time in which the server is down', async ({
  server,
}) => {
  const [expectHers, expectHis] = await Promise.all([watchMoney(server, pupil), watchMoney(server, teacher)]);
  const { key: id, roomId } = await takenQuestion(server, pupil, teacher, { batch: '1' });
  const leave = await attend(server, roomId, pupil, teacher);
  await server.ok(teacher.id, 'POST /velko/questions/startTiming', { id });
  // Less is no lesson, and a crash takes back what the report doesn't write down.
  await expect.poll(async () => (await questionOf(server, pupil, id)).timing?.seconds).toBeGreaterThanOrEqual(1);
  await server.ok(pupil.id, 'POST /velko/questions/updateTiming', { id });

  await server.crash(MINUTE);
  await server.ok(pupil.id, 'POST /velko/questions/updateTiming', { id });
  // The price is still only frozen here, and the minute of the crash has added nothing to it.
  await expectHers({ usable: -100, frozen: 100 });
  leave();

  await server.crash(HOUR);
  await expectState(server, id, '2');
  await server.ok(pupil.id, 'POST /velko/questions/evaluate', { questionId: id, stars: 5 });
  // The second round repeats the crash after the settlement. As changes count from the start of
  // the test, a second payment would show as -200 and 200.
  for (const later of [HOUR, 2 * HOUR]) {
    await server.crash(later);
    await expectState(server, id, '4');
    await Promise.all([expectHers({ usable: -100 }), expectHis({ usable: 100 })]);
  }
});

test('after a crash an unpaid order can be paid, until its half hour is over', async ({ server }) => {
  const [expectHers, expectHis] = await Promise.all([watchMoney(server, pupil), watchMoney(server, teacher)]);
  const purchase = {
    goodsId: GOODS.product.id,
    price: 19.9,
    skuList: [{ skuId: SKUS.notebook.id, num: 1 }],
    orderAttr: { receiptName: '小满', receiptMobile: pupil.id, receiptAddress: '杭州市', receiptDetailAddress: '1号' },
  };
  const buy = async () => (await server.ok<Data<string>>(pupil.id, 'POST /velko/mall/buy', purchase)).data;
  // Uses api and not ok, since a refusal is an answer that the test wants to read.
  const pay = (orderId: string) => server.api(pupil.id, 'POST /velko/finance/balancePay', { orderId });
  const statusOf = async (id: string) =>
    (await server.ok<Data<MallOrder>>(pupil.id, 'POST /velko/mall/getOrderInfo', { id })).data.status;
  const [paid, forgotten] = [await buy(), await buy()];

  await server.crash();
  await pay(paid);
  await server.crash(HOUR);
  // Paid once before the crash and once more after it: the wallet may lose 1990 fen, not 3980.
  await pay(paid);
  expect(await pay(forgotten)).toMatchObject({ msg: '订单已取消' });
  await expect.poll(() => Promise.all([paid, forgotten].map(statusOf))).toEqual(['2', '5']);
  // The seller's 1990 fen are on the way and not yet usable, so his log must not have grown
  // either.
  await Promise.all([expectHers({ usable: -1990 }), expectHis({ onway: 1990 })]);
});
