import { beforeEach, describe, expect, it } from 'vitest';
import type { Page } from '@/records/api-response';
import type { ListedQuestion } from '@/records/question';
import { FORMER_USER } from '../../frame/store';
import { MINUTE, SECOND } from '../../frame/time';
import { LABELS } from '../../seeds/catalogue';
import { GOODS } from '../../seeds/goods-table';
import { PEOPLE } from '../../seeds/people';
import { call, setUsableFen, smsCodeFor, useSeededServer } from '../../testing';
import { startWatching } from '../../watch';
import { leaveSeat, takeSeat } from '../room-seats';
import { noticesOf } from '../notices';
import { requireQuestion } from '../questions/questions';
import { act, ask, chen, codesOf, evaluate, he, online, otherPupil, pass, poor, post } from '../questions/testing';
import {
  meetIn,
  postTask,
  pupil,
  queue,
  read,
  reward,
  su,
  useRooms,
  useStillClock,
  watchPurse,
} from '../questions/testing';
import { rosterEntries } from '../rosters';
import { allGoods } from './goods';
import { staffOf } from './staff';
import { OK, paidFor, publish, send } from './testing';

useSeededServer();
useStillClock();
const roomOf = useRooms();
beforeEach(() => startWatching());

const { service, product, onlyFixed, withoutVideo, free, returned } = GOODS;
const on = ({ id }: { id: string }, body: object = {}) => ({ channelCode: `CW${id}`, money: 0.01, ...body });
const PURCHASE = { channelCode: `SB${product.id}`, kinds: '-3' };
const UNFIT = '该商品不支持这种提问';

/** The price and the reward of a question in the user's own list. */
async function listed(userId: string, side: 'asker' | 'answerer', id: string): Promise<number[]> {
  const { rows } = await call<Page<ListedQuestion>>(userId, `GET /velko/questions/${side}`, { pageSize: 100 });
  return rows.filter((row) => row.id === id).flatMap(({ money, reward }) => [money, reward]);
}

/** The first teacher takes the question, and its asker rates the lesson. */
async function teach(id: string): Promise<void> {
  online(chen);
  await act(chen, 'grab', id);
  meetIn(id);
  await evaluate(pupil, id);
  pass(SECOND);
}

describe('the offer', () => {
  it.each([on(service), PURCHASE])(
    'of $channelCode rings at owner and staff at once, and nowhere else',
    async (body) => {
      const devices = [chen, he, su].map(online);
      rosterEntries.add({ userId: pupil, partnerId: he, list: 'white' });
      const id = await ask({ ...body, answererLevel: 3, answererId: su, cfg: JSON.stringify({ online: su }) });
      expect(codesOf(devices)).toEqual(['1', '1', '']);
      expect([(await act(su, 'grab', id)).code, (await read(su, id)).code]).toEqual([500, 500]);
      expect((await act(he, 'grab', id)).code).toBe(200);
    },
  );

  it('reaches a staff member who comes online later, and ends for one who is removed', async () => {
    const id = await ask(on(service));
    expect(online(he).codes()).toBe('1');
    await send(chen, 'removeStaff', { id: staffOf(service.id)[0].id });
    expect((await act(he, 'grab', id)).msg).toBe('派单已结束');
  });
});

describe('the terms', () => {
  it.each([
    ['once', on(withoutVideo), { labelName: '物理', money: 8, batch: '0' }, 800],
    ['by the minute', on(service, { batch: '1' }), { money: 2, batch: '1' }, 0],
    ['without any price', on(free, { batch: '1' }), { labelName: '英语', money: 0, batch: '0' }, 0],
    ['with a lone fixed price', on(onlyFixed), { money: 30, batch: '0' }, 3000],
    ['with a lone fixed price, never by the minute', on(onlyFixed, { batch: '1' }), { money: 30, batch: '0' }, 3000],
  ])('of a question %s come from the goods, and use no free try', async (_, body, terms, fen) => {
    const purse = watchPurse(otherPupil);
    const id = await ask({ ...body, labelCode: LABELS.charity.labelCode }, otherPupil);
    expect((await read(otherPupil, id)).data).toMatchObject(terms);
    expect(purse()).toEqual([0 - fen, fen, 0]);
  });

  it('are covered neither by a membership nor by a charity label', async () => {
    const purse = watchPurse(pupil);
    await ask(on({ id: await publish(su, { labelCode: LABELS.english.labelCode, priceOne: 7 }) }));
    await ask(on({ id: await publish(he, { labelCode: LABELS.charity.labelCode, priceOne: 1 }) }));
    expect(purse()).toEqual([-800, 800, 0]);
  });

  it('refuse what the goods does not offer', async () => {
    const [once, timed] = [await publish(chen, { priceOne: 5 }), await publish(chen, { priceTime: 1, priceFixed: 9 })];
    const deleted = await publish(chen);
    await send(chen, 'delete', { id: deleted });
    const refusals: [object, string][] = [
      [on({ id: once }, { batch: '1' }), '该商品没有设置此项价格'],
      [on({ id: timed }), '该商品没有设置此项价格'],
      [on(service, { kinds: '-2' }), '请先支付一口价'],
      [on(service, { kinds: '-3' }), UNFIT],
      [on(product), UNFIT],
      [{ channelCode: `SB${service.id}` }, UNFIT],
      [{ ...PURCHASE, kinds: '0' }, UNFIT],
      [{ kinds: '-2' }, '参数不正确'],
      [{ kinds: '-3', channelCode: 'SB' }, '参数不正确'],
      [on(returned), '商品未通过审核'],
      [on({ id: deleted }), '商品不存在或已下架'],
    ];
    for (const [body, msg] of refusals) expect((await post(pupil, body)).msg, JSON.stringify(body)).toBe(msg);
    expect((await post(poor, on(service))).msg).toBe('余额不足');
  });

  it.each([
    [7.99, '价格已变化，请确认后重新提问', 0],
    [8, OK, -800],
    [9, OK, -800],
  ])('takes no more than the asker has seen: %f yuan', async (agreedPrice, msg, fen) => {
    const change = watchPurse(pupil);
    expect([(await post(pupil, on(withoutVideo, { agreedPrice }))).msg, change()[0]]).toEqual([msg, fen]);
  });

  it('never let it become a task, which other teachers could take', async () => {
    expect((await postTask(pupil, on(free))).msg).toBe(UNFIT);
    expect((await queue(pupil, 'joinQueue', await ask(on(free)))).msg).toBe('向商品发起的提问不能发布为任务');
  });
});

describe('the fixed price', () => {
  it('makes the lessons of its buyer free, even without a fen left', async () => {
    await send(pupil, 'payFixed', { id: service.id });
    setUsableFen(pupil, 0);
    const teacher = watchPurse(chen);
    const id = await ask(on(service, { kinds: '-2', batch: '1' }));
    await teach(id);
    expect([(await read(pupil, id)).data, teacher()[0]]).toMatchObject([{ state: '4', money: 0, batch: '0' }, 0]);
  });

  it.each([
    ['once', '0'],
    ['by the minute', '1'],
  ])('is never charged again, also not by a screen that asks %s', async (_, batch) => {
    await send(pupil, 'payFixed', { id: service.id });
    const purse = watchPurse(pupil);
    const id = await ask(on(service, { batch }));
    expect([(await read(pupil, id)).data, purse()]).toMatchObject([{ money: 0, batch: '0' }, [0, 0, 0]]);
  });

  it('outlives the goods, and is still answered by its teachers, whose goods nobody else can ask from', async () => {
    await send(pupil, 'payFixed', { id: service.id });
    await send(chen, 'delete', { id: service.id });
    const devices = [chen, he].map(online);
    const id = await ask(on(service, { kinds: '-2' }));
    expect([codesOf(devices), (await act(he, 'grab', id)).code]).toEqual([['1', '1'], 200]);
    expect((await post(otherPupil, on(service))).msg).toBe('商品不存在或已下架');
  });

  it('outlives the account of its owner as long as there is staff, and else comes back with a notice', async () => {
    const [owner, staff] = [PEOPLE.blankTeacher.id, PEOPLE.blankPupil.id];
    allGoods.update(onlyFixed.id, { ownerId: owner });
    await send(owner, 'addStaff', { goodsId: onlyFixed.id, userId: staff });
    const purse = watchPurse(pupil);
    await send(pupil, 'payFixed', { id: onlyFixed.id });
    setUsableFen(owner, 0);
    expect((await call(owner, 'POST /velko/user/logoff')).msg).toBe('操作成功');
    const device = online(staff);
    await act(pupil, 'cancel', await ask(on(onlyFixed, { kinds: '-2' })));
    expect([device.codes()[0], purse()]).toEqual(['1', [-3000, 0, 0]]);

    setUsableFen(staff, 0);
    expect((await call(staff, 'POST /velko/user/logoff')).msg).toBe('操作成功');
    expect([purse(), await paidFor(pupil, onlyFixed.id)]).toEqual([[0, 0, 0], []]);
    expect(noticesOf(pupil).at(-1)?.title).toBe(`包教包会已结束：${onlyFixed.title}`);
  });

  it('is paid back by an owner who leaves nobody behind, and who is told what he lacks or has to cash out', async () => {
    const owner = PEOPLE.blankTeacher.id;
    allGoods.update(onlyFixed.id, { ownerId: owner });
    const purses = [pupil, otherPupil].map(watchPurse);
    for (const buyer of [pupil, otherPupil]) await send(buyer, 'payFixed', { id: onlyFixed.id });
    allGoods.update(onlyFixed.id, { prices: { ...allGoods.get(onlyFixed.id)!.prices, fixed: 50_00 } });
    const leaveWith = async (fen: number) => {
      setUsableFen(owner, fen);
      return (await call(owner, 'POST /velko/user/logoff')).msg;
    };
    expect(await leaveWith(20_00)).toContain('需退还60元，请先充值40元');
    expect(await leaveWith(85_50)).toContain('请提现25.5元');
    expect([await leaveWith(60_00), ...purses.map((purse) => purse())]).toEqual([OK, [0, 0, 0], [0, 0, 0]]);
  });

  it('follows its owner to another number', async () => {
    const owner = PEOPLE.blankTeacher.id;
    allGoods.update(onlyFixed.id, { ownerId: owner });
    await send(pupil, 'payFixed', { id: onlyFixed.id });
    await send(owner, 'delete', { id: onlyFixed.id });
    expect((await call(owner, 'POST /velko/user/bindingMobile', { mobile: su, code: smsCodeFor(su) })).code).toBe(200);
    const device = online(su);
    await ask(on(onlyFixed, { kinds: '-2' }));
    expect(device.codes()).toBe('1');
  });

  it('is bought by the first lesson that is paid, where it is the only price', async () => {
    const [asker, teacher] = [watchPurse(pupil), watchPurse(chen)];
    await act(pupil, 'cancel', await ask(on(onlyFixed)));
    expect(await paidFor(pupil, onlyFixed.id)).toEqual([]);
    await teach(await ask(on(onlyFixed)));
    expect(await paidFor(pupil, onlyFixed.id)).toEqual(['FIXED']);
    // A screen that has not heard of the purchase still asks as it did before.
    await teach(await ask(on(onlyFixed)));
    expect([asker(), teacher()[0]]).toEqual([[-3000, 0, 0], 3000]);
  });

  it('goes to the owner when the staff gives that lesson, who has the reward and reads the same in his list', async () => {
    const owner = PEOPLE.blankTeacher.id;
    allGoods.update(onlyFixed.id, { ownerId: owner });
    await send(owner, 'addStaff', { goodsId: onlyFixed.id, userId: chen });
    const leave = async () => (await call(owner, 'POST /velko/user/logoff')).msg;
    const purses = [pupil, owner, chen].map(watchPurse);
    const id = await ask(on(onlyFixed));
    await reward(pupil, id, 4);
    const whileSearching = await leave();
    online(chen);
    await act(chen, 'grab', id);
    meetIn(id);
    expect([whileSearching, await leave()]).toEqual(Array(2).fill(expect.stringContaining('待结算')));
    await evaluate(pupil, id);
    pass(SECOND);
    expect(purses.map((purse) => purse()[0])).toEqual([-3400, 3000, 400]);
    expect([await listed(pupil, 'asker', id), await listed(chen, 'answerer', id)]).toEqual([
      [30, 4],
      [0, 4],
    ]);
  });

  it('goes to the staff who gives that lesson if the owner has left before', async () => {
    await send(chen, 'addStaff', { goodsId: onlyFixed.id, userId: he });
    const staff = watchPurse(he);
    online(he);
    const id = await ask(on(onlyFixed));
    await act(he, 'grab', id);
    allGoods.update(onlyFixed.id, { ownerId: FORMER_USER });
    meetIn(id);
    await evaluate(pupil, id);
    pass(SECOND);
    expect(staff()[0]).toBe(3000);
  });

  it('is sold as long as somebody may answer for it across her black list', async () => {
    const buy = () => send(pupil, 'payFixed', { id: onlyFixed.id });
    const purse = watchPurse(pupil);
    rosterEntries.add({ userId: pupil, partnerId: chen, list: 'black' });
    expect([(await buy()).code, purse()[0]]).toEqual([500, 0]);
    await send(chen, 'addStaff', { goodsId: onlyFixed.id, userId: he });
    expect([(await buy()).code, purse()[0]]).toEqual([200, -3000]);
    rosterEntries.add({ userId: pupil, partnerId: he, list: 'black' });
    // A film needs nobody.
    expect((await send(pupil, 'payPlay', { id: service.id })).code).toBe(200);
  });

  it('is not paid twice when it is bought while a question holds it', async () => {
    const [asker, teacher] = [watchPurse(pupil), watchPurse(chen)];
    const id = await ask(on(onlyFixed));
    await send(pupil, 'payFixed', { id: onlyFixed.id });
    await teach(id);
    expect([asker(), teacher()[0], (await read(pupil, id)).data.money]).toEqual([[-3000, 0, 0], 3000, 0]);
  });
});

it('settles a lesson by the minute with the staff member who gave it', async () => {
  const [asker, staff] = [watchPurse(pupil), watchPurse(he)];
  online(he);
  const id = await ask(on(service, { batch: '1' }));
  await act(he, 'grab', id);
  roomOf(id)('phone he');
  await call(he, 'POST /velko/questions/startTiming', { id });
  for (const time of [0, MINUTE]) {
    pass(time);
    await call(pupil, 'POST /velko/questions/updateTiming', { id });
  }
  await evaluate(pupil, id);
  pass(SECOND);
  expect([asker(), staff()[0]]).toEqual([[-400, 0, 0], 400]);
});

it('runs a video purchase without money, clock or rating, until its room has stood empty for a minute', async () => {
  online(he);
  const id = await ask({ ...PURCHASE, batch: '1' }, poor);
  setUsableFen(poor, 100);
  expect((await reward(poor, id, 1)).code).toBe(500);
  await act(he, 'grab', id);
  expect((await call(he, 'POST /velko/questions/startTiming', { id })).code).toBe(500);
  expect((await evaluate(poor, id)).code).toBe(500);

  const seller = {};
  takeSeat(seller, { userId: he, roomId: id });
  pass(60 * MINUTE);
  leaveSeat(seller);
  pass(59 * SECOND);
  expect(requireQuestion(id).state).toBe('1');
  pass(SECOND);
  expect(requireQuestion(id)).toMatchObject({ state: '4', priceFen: 0, duration: 0 });
});
