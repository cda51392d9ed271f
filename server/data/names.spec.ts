import { beforeEach, describe, expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { GoodsStaff } from '@/records/goods';
import type { CallSignal } from '@/records/push-messages';
import { Kind, dumpStore, type Stored } from '../frame/store';
import { HOUR } from '../frame/time';
import { connectDevice } from '../push/testing';
import { relay } from '../rooms/testing';
import { LABELS } from '../seeds/catalogue';
import { SIGNINGS, WAITING_PUPIL } from '../seeds/signing-table';
import { call, useSeededServer } from '../testing';
import { openAccount } from './accounts';
import { bindings } from './bindings';
import { allGoods } from './goods/goods';
import { answererOf } from './identities';
import { messageFor, nameFor } from './names';
import { orders, type Order } from './orders/orders';
import { pass, useStillClock } from './questions/testing';
import { questions, type Question } from './questions/questions';
import { signingRecords, type Signing } from './signings';
import { addStandIns, users } from './users';

useStillClock();
useSeededServer();

const [child, reader] = ['13900005555', '13900006666'];
/** Holds a membership with which he can ask this teacher for a signing. */
const [asker, teacher, labelCode] = [WAITING_PUPIL.id, SIGNINGS.ended.teacher.id, LABELS.english.labelCode];
let standIn: string;

beforeEach(() => {
  for (const id of [child, reader]) openAccount(id);
  standIn = users.get(child)!.standIn;
});

const askedBy = (details: Partial<Question>) =>
  questions.add({ askerId: child, answererId: reader, kinds: '0', state: '1', cfg: '{}', ...details } as Question);
const boughtBy = (payTime: string) =>
  orders.add({ customerId: child, ownerId: reader, handlerId: '', payTime, status: '4' } as Order);
const signedBy = (state: Signing['state']) =>
  signingRecords.add({ userId: child, answererUserId: reader, state } as Signing);

describe('a real id', () => {
  it.each<[string, boolean, () => unknown]>([
    ['nothing', false, () => undefined],
    ['a question that waits', false, () => askedBy({ answererId: '', state: '0' })],
    ['a question that was taken', true, () => askedBy({})],
    ['a task that was only taken', false, () => askedBy({ kinds: '1' })],
    ['a task that was explained', true, () => askedBy({ kinds: '1', state: '2' })],
    ['an order that was not paid', false, () => boughtBy('')],
    ['a paid order', true, () => boughtBy('2026-01-01 10:00:00')],
    ['a signing, from its request on', true, () => signedBy('RE')],
    ['a signing that has ended', true, () => signedBy('DL')],
    ['a binding', true, () => bindings.add({ userId: child, partnerId: reader })],
  ])('after %s: %s', (_, isTold, meet) => {
    meet();
    const message = { userId: child, ids: `${child},${reader}`, content: `{"userId":"${child}"}`, tel: child };
    const known = isTold ? child : standIn;
    expect(messageFor(reader, message)).toEqual({ ...message, userId: known, ids: `${known},${reader}` });
  });
});

describe('a stand-in', () => {
  it('finds the profile, the online mark and the one who rings, and outlasts a new number', async () => {
    const [his, hers] = [connectDevice(reader), connectDevice(child)];
    expect(await call(reader, `GET /velko/userProfile/${standIn}`)).toMatchObject({ data: { id: standIn } });
    expect(await call(reader, 'POST /velko/user/whoOnline', { ids: standIn })).toMatchObject({
      data: [{ id: standIn }],
    });
    await relay(reader, standIn, { type: 'call', code: 'call', userId: reader });
    const { userId: callerId } = JSON.parse(hers.texts[0]) as CallSignal;
    expect(callerId).toBe(users.get(reader)!.standIn);
    await relay(child, callerId, { type: 'call', code: 'accept', userId: child });
    expect(JSON.parse(his.texts[0])).toMatchObject({ code: 'accept', userId: standIn });
  });

  it('is the alias of an older data folder, which then keeps no other record of the number', () => {
    const aliases = new Kind<Stored & { userId: string }>('dravelonAlias');
    aliases.add({ id: 'alias', userId: child });
    for (const id of [child, reader]) users.update(id, { standIn: undefined });
    addStandIns();
    expect([nameFor(reader, child), nameFor(child, reader).length]).toEqual(['alias', standIn.length]);
    expect([...dumpStore().keys()].filter((key) => key.startsWith('dravelonAlias'))).toEqual([]);
  });

  it('tells no number to who binds it', async () => {
    const bound = await call(reader, 'POST /velko/binding/add', { partnerId: standIn });
    expect(bound).toEqual({ code: 500, msg: '该账号不存在' });
  });

  it.each<[string, Parameters<typeof call>[1], (teacher: string) => object]>([
    [
      'asks to sign them',
      'POST /velko/userAnswerer/signApply',
      () => ({ answererId: answererOf(teacher, labelCode)!.id }),
    ],
    ['names them in a question', 'POST /velko/questions/ask', (online) => ({ cfg: JSON.stringify({ online }) })],
    ['gives them a task', 'POST /velko/questionsQueue/apply', (answererId) => ({ answererId })],
  ])('is all that somebody knows who %s', async (_, route, body) => {
    const id = nameFor(asker, teacher);
    connectDevice(teacher);
    expect((await call(asker, route, { labelCode, ...body(id) })).code).toBe(200);
    expect([id === teacher, nameFor(asker, teacher)]).toEqual([false, id]);
  });
});

describe('a search by number', () => {
  const search = async () =>
    (await call<Data<{ id: string }[]>>(reader, 'POST /velko/user/search', { userId: child })).data[0].id;
  const team = async () => (await call<Page<{ id: string }>>(reader, 'GET /velko/user/listSpread')).rows[0]?.id;
  const staff = async () => {
    const { id: goodsId } = allGoods.find(({ ownerId }) => ownerId === reader)!;
    return (await call<Data<GoodsStaff[]>>(reader, 'POST /velko/goods/loadStaff', { goodsId })).data[0]?.userId;
  };

  it.each<[string, () => Promise<string>, (id: string) => unknown]>([
    [
      'the staff of a goods',
      staff,
      (userId) =>
        call(reader, 'POST /velko/goods/addStaff', {
          goodsId: allGoods.find(({ ownerId }) => ownerId === reader)!.id,
          userId,
        }),
    ],
    ['the team', team, (id) => call(reader, 'POST /velko/user/bindingSpread', { id })],
  ])('answers the id under which %s lists the found, before and after the two have met', async (_, listed, add) => {
    allGoods.add({ ...allGoods.all()[0], ownerId: reader });
    await add(await search());
    expect([await listed(), await search()]).toEqual([standIn, standIn]);
    askedBy({});
    expect([await listed(), await search()]).toEqual([child, child]);
  });
});

describe('trying out numbers', () => {
  const find = (number: number | string) =>
    call<Data<object[]>>(reader, 'POST /velko/user/search', { userId: number }).then(
      ({ code, data }) => data?.length ?? code,
    );

  it('ends after twenty that lead nowhere, for an hour and for every operation', async () => {
    const wrong = Array.from({ length: 20 }, (_, index) => 13700000001 + index);
    expect(await Promise.all(wrong.map(find))).toEqual(Array(20).fill(0));
    expect([await find(13700000021), await find(child), await find(standIn), await find(13700000001)]).toEqual([
      500, 500, 1, 0,
    ]);
    for (const route of [`GET /velko/userProfile/${child}`, 'POST /velko/whitelist/add'] as const)
      expect((await call(reader, route, { partnerId: child })).msg).toBe('查找的账号过多，请60分钟后再试');
    pass(HOUR);
    expect(await find(child)).toBe(1);
  });
});
