import { describe, expect, it, vi } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { QuestionInfo, QuestionQueueItem } from '@/records/question';
import { FORMER_USER } from '../../frame/store';
import { MINUTE } from '../../frame/time';
import { LABELS } from '../../seeds/catalogue';
import { CHANNEL_QUESTIONS } from '../../seeds/channel-table';
import { UPLOADED, call, setUsableFen, usableFen, useSeededServer } from '../../testing';
import { bindings } from '../bindings';
import { ofChannel, sumsOf } from '../money/ledger';
import { obstacleTo, ownTrade, payTrade } from '../money/payments';
import { act, apply, ask, codesOf, complete, evaluate, post, postTask, queue, read } from '../questions/testing';
import { chen, he, online, otherPupil, pass, poor, pupil, reward, su } from '../questions/testing';
import { settleSeededAnswer, useRooms, useStillClock, watchPurse } from '../questions/testing';
import { questions } from '../questions/questions';
import { noticesOf } from '../notices';
import { addFreeTries } from '../money/wallets';
import { dissolution, edit, evening, geometry, member, priceCfg, searchMembers } from './testing';

useSeededServer();
useStillClock();
const roomOf = useRooms();

const [maths, physics, english] = [LABELS.maths.labelCode, LABELS.physics.labelCode, LABELS.english.labelCode];
const [inGeometry, inEvening] = [{ channelCode: geometry }, { channelCode: evening }];
const OK = '操作成功';

const eveningSums = () => [sumsOf(ofChannel(evening)).usable, sumsOf(ofChannel(evening)).frozen];
const makePrivate = () => edit(geometry, priceCfg([maths, physics]), { visibleType: '0' });

describe('asking in a channel', () => {
  it.each([otherPupil, poor, su])('is refused to %s, who is no approved asker', async (userId) => {
    const answers = [await post(userId, inGeometry), await postTask(userId, inGeometry)];
    expect(answers.map(({ msg }) => msg)).toEqual(Array(2).fill('您还不是该频道的问生'));
  });

  it.each([
    ['a label of her membership', english, 6_00],
    ['a charity label', LABELS.charity.labelCode, 0],
  ])('costs somebody with a free try, under %s (%s), %i fen', async (_, labelCode, fen) => {
    await edit(geometry, priceCfg([labelCode]));
    addFreeTries(pupil, 1);
    const change = watchPurse(pupil);
    expect((await post(pupil, { ...inGeometry, labelCode })).msg).toBe(OK);
    expect(change()).toEqual([0 - fen, fen, 0]);
  });
});

it('takes nothing from an asker who has seen an older price of the channel', async () => {
  await edit(geometry, priceCfg([maths], 50));
  const change = watchPurse(pupil);
  const answers = [post, postTask].map((send) => send(pupil, { ...inGeometry, agreedPrice: 5 }));
  expect((await Promise.all(answers)).map(({ msg }) => msg)).toEqual(Array(2).fill('价格已变化，请确认后重新提问'));
  expect(change()).toEqual([0, 0, 0]);
});

describe('a channel that pays', () => {
  it('costs an asker nothing who has read so, also once its askers are to pay', async () => {
    setUsableFen(poor, 50_00);
    const change = watchPurse(poor);
    const askFree = async () => (await post(poor, { ...inEvening, agreedPrice: 0 })).msg;
    expect(await askFree()).toBe(OK);
    await edit(evening, priceCfg([maths]), { payType: '0' });
    expect([await askFree(), change()]).toEqual(['价格已变化，请确认后重新提问', [0, 0, 0]]);
  });

  it('holds the price and gets it back, while a reward is the asker’s', async () => {
    setUsableFen(poor, 5_00);
    const [change, id] = [watchPurse(poor), await apply(inEvening, poor)];
    await reward(poor, id, 5);
    expect([eveningSums(), change()]).toEqual([
      [280_00, 20_00],
      [-5_00, 5_00, 0],
    ]);
    await act(poor, 'cancel', id);
    expect([eveningSums(), change()]).toEqual([
      [300_00, 0],
      [0, 0, 0],
    ]);
  });

  it('pays the minutes at the price and from the payer of the asking, until it runs dry', async () => {
    const perMinute = (L1: number) => priceCfg([maths]).replace('"L1":1,', `"L1":${L1},`);
    await edit(evening, perMinute(120));
    online(he);
    const [earned, id] = [watchPurse(he), await ask({ ...inEvening, batch: '1' }, poor)];
    await edit(evening, perMinute(1), { payType: '0' });
    await act(he, 'grab', id);
    roomOf(id)('phone he');
    await call(he, 'POST /velko/questions/startTiming', { id });
    const minute = async (time = MINUTE) => {
      vi.setSystemTime(Date.now() + time);
      return (await call(poor, 'POST /velko/questions/updateTiming', { id })).msg;
    };
    expect([await minute(0), await minute(), await minute()]).toEqual([OK, OK, '余额不足']);
    await evaluate(poor, id);
    pass(0);
    expect([eveningSums(), earned()[0], usableFen(poor)]).toEqual([[60_00, 0], 240_00, 0]);
  });

  it('is its owner’s to ask in, who finds it among his channels and is no member', async () => {
    const change = watchPurse(su);
    await apply(inEvening, su);
    expect([eveningSums(), change()]).toEqual([
      [280_00, 20_00],
      [0, 0, 0],
    ]);
    const askable = await searchMembers(su, 'Asker', { state: '2', labelCode: maths });
    expect(askable.rows).toMatchObject([{ channelCode: evening, channelName: '晚自习互助班' }]);
    expect((await searchMembers(su, 'Asker', inEvening)).rows.map(({ userId }) => userId)).not.toContain(su);
  });

  it('names its own shortfall', async () => {
    await edit(evening, priceCfg([maths], 300.01));
    setUsableFen(poor, 1000_00);
    expect((await post(poor, inEvening)).msg).toBe('频道余额不足');
  });
});

describe('who gets a channel’s question', () => {
  it.each<[string, object, string[]]>([
    [pupil, inGeometry, [chen, su, he]],
    [pupil, { ...inGeometry, labelCode: physics }, [chen]],
    [poor, inEvening, [su, he]],
    [poor, { ...inEvening, answererLevel: 2 }, [su]],
    [poor, { ...inEvening, cfg: JSON.stringify({ online: [chen, he, pupil].join() }) }, [he]],
    [poor, { ...inEvening, answererLevel: 2, cfg: JSON.stringify({ online: he }) }, []],
  ])('of %s with %j', async (asker, body, expected) => {
    const people = [chen, su, he, otherPupil];
    const devices = people.map(online);
    await ask(body, asker);
    expect(people.filter((_, index) => codesOf(devices)[index])).toEqual(expected);
  });

  it('an answerer who is removed while it rings can’t take it', async () => {
    online(he);
    const id = await ask(inEvening, poor);
    await member(su, 'Answerer', 'delete', { ...inEvening, userId: he });
    expect((await act(he, 'grab', id)).code).toBe(500);
  });

  it('a task is listed for the same people, and only they take it or are named for it', async () => {
    const id = await apply(inEvening, poor);
    const isListed = async (userId: string) =>
      (await call<Page<QuestionQueueItem>>(userId, 'GET /velko/questionsQueue/find')).rows.some((row) => row.id === id);
    expect(await Promise.all([he, su, poor, chen, pupil].map(isListed))).toEqual([true, true, true, false, false]);
    const refused = [await queue(chen, 'grab', id), await postTask(poor, { ...inEvening, answererId: chen })];
    expect(refused.map(({ msg }) => msg)).toEqual(Array(2).fill('只有该频道的答主才能承接'));
    expect([(await queue(he, 'grab', id)).msg, eveningSums()]).toEqual([OK, [280_00, 20_00]]);
  });
});

describe('who reads it', () => {
  const readers = async (id: string) => {
    const people = [chen, he, otherPupil, poor];
    const answers = await Promise.all(people.map((userId) => read(userId, id)));
    return people.filter((_, index) => answers[index].code === 200);
  };
  const listFor = (userId: string, channel: object = inGeometry) =>
    call<Page<QuestionInfo>>(userId, 'GET /velko/questions/channel', channel);

  it('a lesson: owner and members, without writing', async () => {
    const relationId = CHANNEL_QUESTIONS.single;
    const line = await call(he, 'POST /velko/questionsChat/push', { relationId, content: '{"txt":"好"}' });
    expect([await readers(relationId), line.msg]).toEqual([[chen, he], '您不能在该问题下留言']);
  });

  it('a task: everybody, unless the channel is private', async () => {
    const id = await apply(inGeometry);
    expect(await readers(id)).toHaveLength(4);
    await makePrivate();
    expect(await readers(id)).toEqual([chen, he]);
  });

  it('a task for the family: nobody, and it is not listed', async () => {
    bindings.add({ userId: pupil, partnerId: su });
    const id = await apply({ ...inGeometry, kinds: '-1', answererId: su });
    expect([(await read(su, id)).code, await readers(id), (await listFor(chen)).total]).toEqual([200, [], 2]);
  });

  it('a task for one answerer: he and its asker alone, also on the list', async () => {
    const id = await apply({ ...inGeometry, answererId: he });
    const listed = [pupil, he, chen, su, poor].map(async (userId) =>
      (await listFor(userId)).rows.some((row) => row.id === id),
    );
    expect([await readers(id), await Promise.all(listed)]).toEqual([[he], [true, true, false, false, false]]);
    await apply({ ...inEvening, answererId: he }, poor);
    // Not even to the owner whose channel pays for it.
    expect((await listFor(su, inEvening)).total).toBe(0);
    expect((await dissolution(chen, geometry)).msg).toBe('频道还有未结束的提问');
  });

  it('one of a closed account: its answerer, while the owner whose channel has paid finds only its row', async () => {
    const rowsFor = async (userId: string, channel: object) => (await listFor(userId, channel)).rows;
    const imgUrl = 'https://files.test/a';
    const id = await apply({ ...inEvening, imgUrl }, poor);
    await queue(he, 'grab', id);
    const withdrawn = await apply(inEvening, poor);
    await act(poor, 'cancel', withdrawn);
    for (const asked of [id, withdrawn, CHANNEL_QUESTIONS.single]) questions.update(asked, { askerId: FORMER_USER });

    expect(await rowsFor(su, inEvening)).toMatchObject([{ id, askerName: '已注销用户', imgUrl: '' }]);
    expect([await rowsFor(he, inEvening), await readers(id)]).toMatchObject([[{ id, imgUrl }], [he]]);
    // Neither other members, nor the owner of a channel whose askers pay.
    expect([await rowsFor(poor, inEvening), await rowsFor(chen, inGeometry)]).toMatchObject([
      [],
      [{ id: CHANNEL_QUESTIONS.timed }],
    ]);
  });

  it('the list names no asker’s id, and a private one gives outsiders only their own', async () => {
    const { rows } = await listFor(poor);
    expect([rows.map(({ askerName }) => askerName), JSON.stringify(rows).includes(pupil)]).toEqual([
      ['小满', '小满'],
      false,
    ]);
    await makePrivate();
    await member(su, 'Answerer', 'delete', inGeometry);
    const totals = [he, su, poor].map(async (userId) => (await listFor(userId)).total);
    expect(await Promise.all(totals)).toEqual([2, 1, 0]);
  });
});

describe('the balance', () => {
  const deposit = (channelCode: string) =>
    call<Data<{ id: string }>>(pupil, 'POST /velko/finance/deposit', {
      amount: 50,
      userType: 'CHL',
      userId: channelCode,
    });
  const order = async () => ownTrade(pupil, (await deposit(evening)).data.id);
  const logOff = async (fen = 0) => (setUsableFen(su, fen), (await call(su, 'POST /velko/user/logoff')).msg);

  it('is filled by anybody, where the channel pays', async () => {
    payTrade(await order(), 'alipay');
    expect([eveningSums(), (await deposit(geometry)).msg]).toEqual([[350_00, 0], '该频道不使用频道余额']);
  });

  it('goes to the owner who dissolves once all is settled, and so does a late top-up', async () => {
    const [late, earned, id] = [await order(), watchPurse(su), await apply(inEvening, poor)];
    await queue(he, 'grab', id);
    const refusals = [await dissolution(he, evening), await dissolution(su), await dissolution(su, evening)];
    await complete(he, id);
    await evaluate(poor, id);
    refusals.push(await dissolution(su, evening));
    const unfinished = Array(2).fill('频道还有未结束的提问');
    expect(refusals.map(({ msg }) => msg)).toEqual(['只有频道主才能进行此操作', '频道不存在', ...unfinished]);

    pass(0);
    await dissolution(su, evening);
    payTrade(late, 'alipay');
    expect([eveningSums(), earned()[0], (await searchMembers(poor, 'Asker')).total]).toEqual([[0, 0], 330_00, 0]);
    expect([(await post(poor, inEvening)).msg, (await deposit(evening)).msg]).toEqual(Array(2).fill('频道不存在'));
  });

  it('is not held by what nobody takes, once no search runs any more', async () => {
    setUsableFen(poor, 5_00);
    const [earned, own] = [watchPurse(su), watchPurse(poor)];
    const ids = [await apply(inEvening, poor), await ask({ ...inEvening, imgUrl: UPLOADED }, poor)];
    await reward(poor, ids[0], 5);
    const noticeCount = noticesOf(poor).length;
    expect((await dissolution(su, evening)).msg).toBe('频道还有未结束的提问');
    pass(15 * MINUTE);
    expect((await dissolution(su, evening)).msg).toBe(OK);
    const states = ids.map(async (id) => (await read(poor, id)).data.state);
    expect([await Promise.all(states), earned()[0], own()]).toEqual([['-1', '-1'], 300_00, [0, 0, 0]]);
    expect(noticesOf(poor).length - noticeCount).toBe(2);
  });

  it('keeps its owner from logging off, and takes no money once he has gone', async () => {
    await settleSeededAnswer();
    const late = await order();
    // Before he is told to cash out, because its balance will come to him.
    expect(await logOff(5_00)).toContain('请解散后再试');
    await dissolution(su, evening);
    expect([await logOff(), obstacleTo(late)]).toEqual([OK, '频道已解散']);
  });
});
