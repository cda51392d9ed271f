import { expect, it } from 'vitest';
import { priceCfg } from './data/channels/testing';
import { DRAFT } from './data/goods/testing';
import { startSession } from './data/login/sessions';
import { PURCHASE } from './data/orders/testing';
import { apply, chen, otherPupil, pass, pupil, useStillClock } from './data/questions/testing';
import type { Call, Routes } from './frame/operation';
import { dumpStore } from './frame/store';
import { DAY, HOUR, MINUTE } from './frame/time';
import { answerOnce } from './once';
import { LABELS } from './seeds/catalogue';
import { GOODS } from './seeds/goods-table';
import { ORDER_CHAT } from './seeds/order-table';
import { PEOPLE } from './seeds/people';
import { PLANS } from './seeds/plan-table';
import { call, setUsableFen, smsCodeFor, usableFen, useSeededServer } from './testing';

useSeededServer();
useStillClock();

const blank = PEOPLE.blankPupil.id;
const { labelCode } = LABELS.maths;
const CASHOUT = { amount: 10, accNo: 'chen@example.com', accName: '陈明' };
const CHANNEL = { name: '新频道', resume: '每晚', askerQuota: 5, answererQuota: 5, verifyFlag: '00', visibleType: '1' };
const content = JSON.stringify({ txt: '好' });

const countOf = (kind: string) => [...dumpStore().keys()].filter((key) => key.startsWith(`${kind} `)).length;

/** Who asks for what, and the kind of record of which one more is there for each time that it happens. */
it.each<[keyof Routes, string, string, object | (() => Promise<object>)]>([
  ['POST /velko/questions/ask', pupil, 'question', { labelCode }],
  ['POST /velko/questionsQueue/apply', pupil, 'question', { labelCode }],
  ['POST /velko/questionsQueue/reward', pupil, 'booking', async () => ({ id: await apply(), reward: 2 })],
  ['POST /velko/questionsChat/push', pupil, 'questionMessage', async () => ({ relationId: await apply(), content })],
  ['POST /velko/chat/pushLog', pupil, 'chatLine', { sessionId: ORDER_CHAT.id, content }],
  ['POST /velko/finance/cashout', chen, 'booking', CASHOUT],
  ['POST /velko/finance/deposit', pupil, 'trade', { amount: 50 }],
  ['POST /velko/member/buy', otherPupil, 'trade', { memId: PLANS.science.id, cycleType: 'm', renewFlag: '0' }],
  ['POST /velko/mall/buy', otherPupil, 'mallOrder', PURCHASE],
  ['POST /velko/goods/save', chen, 'goods', DRAFT],
  ['POST /velko/goods/saveSku', chen, 'sku', { spuId: GOODS.product.id, name: '一册', price: 9 }],
  ['POST /velko/channel/save', chen, 'channel', { ...CHANNEL, payType: '0', priceListCfg: priceCfg([labelCode]) }],
  ['POST /velko/user/feedback', pupil, 'feedback', { description: '很好' }],
])('%s happens once for one wish, whenever its requests arrive', async (route, userId, kind, sent) => {
  const body = typeof sent === 'function' ? await sent() : sent;
  const send = () => call(userId, route, { ...body, requestId: 'a' });
  const before = countOf(kind);
  const [first, second] = await Promise.all([send(), send()]);
  pass(HOUR);
  expect([first.code, second, await send(), countOf(kind) - before]).toEqual([200, first, first, 1]);
});

it('logs in once with one code, but only the device that has done so', async () => {
  const sms = { mobile: pupil, code: smsCodeFor(pupil) };
  const logIn = (requestId: string) => call(null, 'POST /velko/login/mobile', { ...sms, requestId });
  const first = await logIn('a');
  expect([first.code, await logIn('a')]).toEqual([200, first]);
  for (const other of ['b', '']) expect(await logIn(other)).toMatchObject({ msg: '验证码已失效，请重新获取' });
  pass(5 * MINUTE);
  expect((await logIn('a')).code).not.toBe(200);
});

it('answers no stranger with a login that came under the same id', async () => {
  const logIn = (mobile: string) =>
    call<{ data: { userId: string } }>(null, 'POST /velko/login/mobile', {
      mobile,
      code: smsCodeFor(mobile),
      requestId: '1',
    });
  expect((await logIn(pupil)).data.userId).toBe(pupil);
  expect((await logIn(otherPupil)).data.userId).toBe(otherPupil);
});

it('takes equal words for a new wish under another id, from another user or to another operation', async () => {
  const say = (requestId: string, userId: string = pupil) =>
    call(userId, 'POST /velko/chat/pushLog', { sessionId: ORDER_CHAT.id, content, requestId });
  const answers = [await say('a'), await say('b'), await say('a', chen)];
  expect(new Set(answers.map(({ data }) => data)).size).toBe(3);
  expect(await call(pupil, 'POST /velko/user/feedback', { description: '好', requestId: 'a' })).not.toHaveProperty(
    'data',
  );
});

it('carries nothing out that the user was refused, however late it arrives', async () => {
  const cashOut = (requestId: string) => call(chen, 'POST /velko/finance/cashout', { ...CASHOUT, requestId });
  setUsableFen(chen, 5_00);
  const refusal = await cashOut('a');
  setUsableFen(chen, 50_00);
  expect([refusal.msg, await cashOut('a'), usableFen(chen)]).toEqual(['余额不足', refusal, 50_00]);
  expect([(await cashOut('b')).code, usableFen(chen)]).toEqual([200, 40_00]);
});

it('tries again after a fault of the server', () => {
  const request = { userId: pupil, token: startSession(pupil), body: { requestId: 'a' } } as unknown as Call;
  const fail = () => {
    throw new Error('broken');
  };
  expect(() => answerOnce('POST /a', request, fail)).toThrow('broken');
  expect(answerOnce('POST /a', request, () => ({ code: 200 }))).toEqual({ code: 200 });
});

it('keeps the latest answers of each user and operation only, however many requests there are', () => {
  const ask = (userId: string, requestId: string, data: number, route = 'POST /a') =>
    answerOnce(route, { userId, token: startSession(userId), body: { requestId } } as unknown as Call, () => ({
      data,
    }));
  ask(chen, 'first', 0);
  ask(pupil, 'first', 1, 'POST /b');
  for (let count = 0; count < 60; count++) ask(pupil, `${count}`, count);
  expect(countOf('keptAnswer')).toBe(52);
  const again = [ask(pupil, '59', -1), ask(pupil, '0', -1), ask(chen, 'first', -1), ask(pupil, 'first', -1, 'POST /b')];
  expect(again).toEqual([59, -1, 0, 1].map((data) => ({ data })));
});

it('keeps no answer for longer than a login lasts, no long one, none of a closed account, and no token', async () => {
  const reading = { userId: pupil, token: startSession(pupil), body: { requestId: 'long' } } as unknown as Call;
  answerOnce('POST /a', reading, () => ({ code: 200, data: '讲'.repeat(10_000) }));
  await call(pupil, 'POST /velko/user/feedback', { description: '好', requestId: 'a' });
  pass(29 * DAY);
  expect(countOf('keptAnswer')).toBe(1);
  pass(DAY);
  await call(blank, 'POST /velko/user/feedback', { description: '好', requestId: 'a' });
  await call(blank, 'POST /velko/user/logoff', { requestId: 'b' });
  const sms = { mobile: pupil, code: smsCodeFor(pupil) };
  await call(pupil, 'POST /velko/login/mobile', { ...sms, requestId: 'c' });
  expect(countOf('keptAnswer')).toBe(0);
});
