import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { QuestionQueueItem } from '@/records/question';
import type { LoginResult, UserProfileInfo } from '@/records/user';
import { addressesOf } from '../data/addresses';
import { bindings } from '../data/bindings';
import { channels } from '../data/channels/channels';
import { dissolveChannelsOf } from '../data/channels/testing';
import { addAppraisal, appraisalsOf } from '../data/goods/appraisals';
import { demands } from '../data/goods/demands';
import { answerers, newAnswerer } from '../data/identities';
import { refundPurchase } from '../data/money/membership-sales';
import { heldBy } from '../data/money/memberships';
import { walletOf } from '../data/money/wallets';
import { questions } from '../data/questions/questions';
import { settle } from '../data/questions/settlement';
import { bar } from '../data/questions/testing';
import { orders } from '../data/orders/orders';
import { isPriceOnTheWay, payBack } from '../data/orders/price';
import { complaints } from '../data/reports';
import { rosterEntries } from '../data/rosters';
import { startSession, userOfToken } from '../data/login/sessions';
import { users } from '../data/users';
import { stateOf } from '../push/presence';
import { requireRinging, startRinging } from '../push/ringing';
import { connectDevice } from '../push/testing';
import { LABELS } from '../seeds/catalogue';
import { GOODS } from '../seeds/goods-table';
import { PEOPLE } from '../seeds/people';
import { TASKS } from '../seeds/task-table';
import { FORMER_USER, Kind, type Stored } from '../frame/store';
import { UPLOADED, call, smsCodeFor, setUsableFen, usableFen, useSeededServer } from '../testing';

useSeededServer();

const { pupil, pupilWithoutMoney, teacher, wechatTeacher } = PEOPLE;
const LOG_OFF = 'POST /velko/user/logoff';
const BINDING = 'POST /velko/user/bindingMobile';
type Operation = typeof LOG_OFF | typeof BINDING;

it('shows others no birthday, spread code or referrer', async () => {
  const { data } = await call<Data<UserProfileInfo>>(teacher.id, `GET /velko/userProfile/${pupil.id}`);
  expect(data.name).toBe(pupil.name);
  expect(JSON.stringify(data)).not.toMatch(/2012-|spreadCode|referrerId/);
});

it('takes only the editable fields of a posted profile, and only for the caller', async () => {
  const [own, other] = [users.get(pupil.id), users.get(teacher.id)];
  const edit = { name: '满满', bewrite: '你好', avatar: '', background: '', gender: '', birthday: '' };
  await call(pupil.id, 'POST /velko/user/updateInfo', { ...edit, id: teacher.id, level: 3, kinds: 'TEA' });
  expect([users.get(pupil.id), users.get(teacher.id)]).toEqual([{ ...own, ...edit }, other]);
});

it.each([
  ['2012-02-29', 200],
  ['2013-02-29', 500],
  ['2012-13-01', 500],
  ['0000-00-00', 500],
])('answers the birthday %s with %s', async (birthday, code) => {
  const edit = { name: '满满', gender: '', birthday };
  expect((await call(pupil.id, 'POST /velko/user/updateInfo', edit)).code).toBe(code);
});

describe('binding a number', () => {
  const bind = (userId: string, mobile: string, code = smsCodeFor(mobile)) =>
    call<Required<LoginResult>>(userId, 'POST /velko/user/bindingMobile', { mobile, code });

  it('makes a free one the id of the account, and logs the other devices out', async () => {
    const fen = usableFen(wechatTeacher.id);
    const otherDevice = startSession(wechatTeacher.id);
    const answer = await bind(wechatTeacher.id, '13900001234');
    expect(answer).toMatchObject({ userId: '13900001234', userName: wechatTeacher.name, userType: 'TEA' });
    expect([userOfToken(answer.token), userOfToken(otherDevice)]).toEqual(['13900001234', undefined]);
    expect([usableFen('13900001234'), users.get(wechatTeacher.id)]).toEqual([fen, undefined]);
  });

  it('moves the money to a taken one, and logs in there', async () => {
    const sum = usableFen(wechatTeacher.id) + usableFen(pupil.id);
    const answer = await bind(wechatTeacher.id, pupil.id);
    expect([userOfToken(answer.token), answer.userType]).toEqual([pupil.id, 'STU']);
    expect([usableFen(pupil.id), usableFen(wechatTeacher.id)]).toEqual([sum, 0]);
  });

  describe('that she has logged in with once before', () => {
    const number = '13900001234';
    const { labelCode } = LABELS.maths;
    let firstLogin = '';

    beforeEach(async () => {
      const login = { mobile: number, code: smsCodeFor(number) };
      firstLogin = (await call<Data<LoginResult>>(null, 'POST /velko/login/mobile', login)).data.token!;
    });

    it('keeps her account, and not the bare one with its first choices', async () => {
      const fen = usableFen(wechatTeacher.id);
      for (const route of ['POST /velko/userAsker', 'POST /velko/userAnswerer'] as const)
        await call(number, route, { labelCode, requestId: '1' });
      await call(number, 'POST /velko/user/updateName', { name: '新名字', bewrite: '' });
      await call(number, 'POST /velko/user/updateState', { state: '3' });
      const { userName, token } = await bind(wechatTeacher.id, number);
      expect([userName, usableFen(number), users.get(wechatTeacher.id)]).toEqual([wechatTeacher.name, fen, undefined]);
      expect([firstLogin, token].map(userOfToken)).toEqual([undefined, number]);
    });

    it.each<[string, () => unknown]>([
      ['has money', () => setUsableFen(number, 1)],
      ['has bought something', () => demands.add({ userId: number, goodsId: GOODS.service.id, kinds: 'PLAY' })],
      ['has asked', () => call(number, 'POST /velko/questions/ask', LABELS.charity)],
      ['has sent proof', () => answerers.add({ ...newAnswerer(number, labelCode), pictures: [UPLOADED] })],
      ['has invited somebody', () => users.update(pupil.id, { referrerId: number })],
      ['has bound a child', () => bindings.add({ userId: number, partnerId: pupil.id })],
      ['has a channel', () => channels.add({ ...channels.all()[0], id: 'own', userId: number })],
      ['is followed', () => rosterEntries.add({ userId: pupil.id, partnerId: number, list: 'follow' })],
    ])('moves the money there if that account %s', async (_, live) => {
      await live();
      const { name } = users.get(number)!;
      expect((await bind(wechatTeacher.id, number)).userName).toBe(name);
      expect(userOfToken(firstLogin)).toBe(number);
    });
  });

  it('moves nothing for the own number or a wrong code', async () => {
    const before = [pupil.id, teacher.id].map(usableFen);
    expect((await bind(pupil.id, pupil.id)).code).toBe(200);
    expect((await bind(pupil.id, teacher.id, 'nope')).code).toBe(500);
    expect([pupil.id, teacher.id].map(usableFen)).toEqual(before);
  });
});

/** Ends or binds an account after all that would keep it from leaving has come to its end. */
async function giveUp(id: string, operation: Operation, mobile = '13900001234'): Promise<void> {
  questions.filter(({ state }) => state === '2').forEach(settle);
  heldBy(id).forEach(refundPurchase);
  for (const order of orders.filter(isPriceOnTheWay)) payBack(order);
  if (operation === LOG_OFF) dissolveChannelsOf(id);
  setUsableFen(id, 0);
  expect((await call(id, operation, { mobile, code: smsCodeFor(mobile) })).code).toBe(200);
}

describe('logging off', () => {
  it.each([
    { person: wechatTeacher, first: '余额' },
    // Its refund comes to the wallet, which would have to be emptied again.
    { person: pupil, first: '套餐' },
  ])('is refused to $person.name, who has to see to this first: $first', async ({ person: { id }, first }) => {
    expect((await call(id, 'POST /velko/user/logoff')).msg).toContain(first);
    expect(users.get(id)).toBeDefined();
  });

  it('leaves nothing to whoever starts anew with the number', async () => {
    const { id } = pupilWithoutMoney;
    const otherDevice = startSession(id);
    await call(id, 'POST /velko/complaint/push', { cause: '没有讲完' });
    expect((await call(id, 'POST /velko/user/logoff', { userId: '' })).code).toBe(200);
    const again = await call(null, 'POST /velko/login/mobile', { mobile: id, code: smsCodeFor(id) });
    expect(again).toMatchObject({ data: { userType: 'NEW', userName: '用户0003', avatar: '' } });
    expect(userOfToken(otherDevice)).toBeUndefined();
    expect(complaints.all()).toMatchObject([{ userId: FORMER_USER, cause: '没有讲完' }]);
  });

  it.each([
    [pupil, teacher],
    [teacher, pupil],
  ])('takes the address of $name out of the orders, and leaves that of the other side', async ({ id }, other) => {
    const [own, others] = [id, other.id].map((userId) => addressesOf(userId)[0].tel);
    expect(JSON.stringify(orders.all())).toContain(own);
    await giveUp(id, LOG_OFF);
    expect(JSON.stringify(orders.all())).not.toContain(own);
    expect(JSON.stringify(orders.all())).toContain(others);
  });
});

describe.each([
  ['log-off', LOG_OFF],
  ['binding', BINDING],
] as const)('the id given up by a %s', (_, operation) => {
  it.each([pupil, teacher])('stands in no record of any kind: $name', async ({ id }) => {
    const device = connectDevice(teacher.id);
    const cfg = JSON.stringify({ online: teacher.id });
    await call(pupil.id, 'POST /velko/questions/ask', { labelCode: LABELS.charity.labelCode, cfg });
    expect(device.texts).toHaveLength(1);
    device.close();

    const replacing = vi.spyOn(Kind.prototype, 'replaceUser');
    await giveUp(id, operation);
    const records = (replacing.mock.contexts as Kind<Stored>[]).flatMap((kind) => kind.all());
    replacing.mockRestore();
    expect(records.length).toBeGreaterThan(0);
    expect(records.filter((record) => JSON.stringify(record).includes(id))).toEqual([]);
  });

  it('brings its next owner no free tries, as they come once for each number', async () => {
    const number = '13900005678';
    const tries = async () => {
      await call(null, 'POST /velko/login/mobile', { mobile: number, code: smsCodeFor(number) });
      return walletOf(number).freeTries;
    };
    expect(await tries()).toBe(3);
    await giveUp(number, operation);
    expect(await tries()).toBe(0);
  });

  it('neither rings nor is busy for its next owner', async () => {
    startRinging({ callerId: teacher.id, calleeId: pupil.id, calledAs: pupil.id, isPurchase: false, text: '{}' });
    await call(pupil.id, 'POST /velko/user/updateState', { state: '2' });
    await giveUp(pupil.id, operation);
    const device = connectDevice(pupil.id);
    expect(() => requireRinging(teacher.id, pupil.id)).toThrow('对方已挂断');
    expect(stateOf(pupil.id)).toBe('1');
    device.close();
  });
});

it('tells nobody whom she has blocked that she is online, but for the parent whom she has bound', async () => {
  connectDevice(pupil.id);
  const seenBy = async ({ id }: { id: string }) =>
    (await call<Data<unknown[]>>(id, 'POST /velko/user/whoOnline', { ids: pupil.id })).data.length;
  const both = () => Promise.all([teacher, PEOPLE.parent].map(seenBy));
  const inHisList = async () => {
    const { rows } = await call<Page<QuestionQueueItem>>(teacher.id, 'GET /velko/questionsQueue/mine');
    return rows.find(({ questionId }) => questionId === TASKS.held.id)!.online;
  };
  expect([await both(), await inHisList()]).toEqual([[1, 1], true]);
  for (const { id } of [teacher, PEOPLE.parent]) bar(pupil.id, id);
  expect([await both(), await inHisList()]).toEqual([[0, 1], false]);
});

it('takes what a leaver has written for everybody along, but not the stars of what they have bought', async () => {
  const [leaver, goodsId, relationId] = [PEOPLE.blankPupil.id, GOODS.free.id, TASKS.open.id];
  const { grade } = addAppraisal({ userId: leaver, goodsId, orderId: '1', grade: 2, content: '三小买的' });
  await call(leaver, 'POST /velko/goodsAppraise/save', { goodsId, content: '我是三小的' });
  await call(leaver, 'POST /velko/questionsChat/push', { relationId, content: '{"txt":"我是三小的"}' });
  const shown = async () =>
    JSON.stringify([
      await call(teacher.id, 'POST /velko/goodsAppraise/load', { goodsId, pageSize: 100 }),
      await call(teacher.id, 'GET /velko/questionsChat/loadPage', { relationId }),
    ]).split('三小').length - 1;
  expect(await shown()).toBe(3);
  expect((await call(leaver, LOG_OFF)).code).toBe(200);
  expect([await shown(), appraisalsOf(goodsId).at(-1)]).toMatchObject([0, { grade, userId: FORMER_USER }]);
});
