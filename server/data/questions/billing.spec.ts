import { describe, expect, it } from 'vitest';
import { settings } from '../../frame/settings';
import { DAY, MINUTE, SECOND } from '../../frame/time';
import { LABELS } from '../../seeds/catalogue';
import { call, setUsableFen, useSeededServer } from '../../testing';
import { bindings } from '../bindings';
import { dissolveChannelsOf } from '../channels/testing';
import { answererOf } from '../identities';
import { MARKETPLACE, heldFor, sumsOf } from '../money/ledger';
import { addFreeTries } from '../money/wallets';
import { requireUser } from '../users';
import { questions } from './questions';
import {
  act,
  apply,
  ask,
  cancelTask,
  complete,
  evaluate,
  meetIn,
  post,
  postTask,
  queue,
  read,
  reward,
  send,
} from './testing';
import {
  chen,
  online,
  otherPupil,
  pass,
  poor,
  pupil,
  settleSeededAnswer,
  su,
  useStillClock,
  watchPurse,
} from './testing';

useSeededServer();
useStillClock();

const english = { labelCode: LABELS.english.labelCode };
const charity = { labelCode: LABELS.charity.labelCode };
const UNTOUCHED = [0, 0, 0];

const twenty = (run: (index: number) => Promise<{ code: number }>) =>
  Promise.all(Array.from({ length: 20 }, (_, index) => run(index))).then(
    (answers) => answers.filter(({ code }) => code === 200).length,
  );

describe('what is taken', () => {
  describe.each([
    ['a live question', post],
    ['a task', postTask],
  ])('for %s', (_, send) => {
    it.each([
      ['from money', 0, { answererLevel: 2, money: 0 }, [-400, 400, 0]],
      ['from a free try first', 1, {}, [0, 0, -1]],
      ['under a membership, which spares the try', 1, english, UNTOUCHED],
      ['under a charity label, which spares the try', 1, charity, UNTOUCHED],
    ])('%s, and comes back once', async (_, tries, body, taken) => {
      addFreeTries(pupil, tries);
      const change = watchPurse(pupil);
      const { data: id } = await send(pupil, body);
      expect(change()).toEqual(taken);
      expect(await twenty((index) => (index % 2 ? act(pupil, 'cancel', id) : cancelTask(pupil, id)))).toBe(1);
      expect([change(), (await read(pupil, id)).data.state]).toEqual([UNTOUCHED, '-2']);
    });
  });

  it.each([
    [99, '余额不足'],
    [100, '操作成功'],
  ])('by the minute is nothing, but a minute must be there, tries or not: %i fen', async (fen, msg) => {
    addFreeTries(poor, 1);
    setUsableFen(poor, fen);
    const change = watchPurse(poor);
    expect([(await post(poor, { batch: '1' })).msg, change()]).toEqual([msg, UNTOUCHED]);
  });

  it.each([
    ['a question', post, {}, 2, [-200, 200, 0]],
    ['a question of a higher level', post, { answererLevel: 2 }, 4, [-400, 400, 0]],
    ['a minute', post, { batch: '1' }, 1, UNTOUCHED],
    ['a task', postTask, {}, 2, [-200, 200, 0]],
  ])('for %s is no more than its asker has seen', async (_, send, body, price, taken) => {
    const changeAfter = async (agreedPrice?: unknown) => {
      const change = watchPurse(pupil);
      const { data: id, msg } = await send(pupil, { ...body, agreedPrice });
      const changed = change();
      if (id) await cancelTask(pupil, id);
      return [msg, changed];
    };
    expect(await changeAfter(price - 0.01)).toEqual(['价格已变化，请确认后重新提问', UNTOUCHED]);
    for (const agreedPrice of [price, String(price), price + 1, undefined])
      expect(await changeAfter(agreedPrice)).toEqual(['操作成功', taken]);
    addFreeTries(pupil, 1);
    if (!('batch' in body)) expect(await changeAfter(0)).toEqual(['操作成功', [0, 0, -1]]);
  });

  it('is never more than there is, and a refused question is not stored', async () => {
    addFreeTries(poor, 2);
    setUsableFen(poor, 700);
    const [change, count] = [watchPurse(poor), questions.all().length];
    expect(await twenty((index) => (index % 2 ? post(poor) : postTask(poor)))).toBe(5);
    expect([change(), questions.all().length - count]).toEqual([[-600, 600, -2], 5]);
  });
});

describe('a reward', () => {
  it('adds up and is held beside the price', async () => {
    const [change, id] = [watchPurse(pupil), await apply()];
    await reward(pupil, id, 4);
    await reward(pupil, id, 20);
    expect([change(), (await read(pupil, id)).data.reward]).toEqual([[-2600, 2600, 0], 24]);
  });

  it.each<[string, (id: string) => Promise<{ code: number }>]>([
    ...[0, -3, 21, 1.5, 'x', null].map((yuan): [string, (id: string) => Promise<{ code: number }>] => [
      `of ${yuan}`,
      (id) => reward(pupil, id, yuan),
    ]),
    ['from somebody else', (id) => reward(otherPupil, id, 1)],
    ['once the task is taken', (id) => queue(chen, 'grab', id).then(() => reward(pupil, id, 1))],
    ['beyond the usable money', (id) => (setUsableFen(pupil, 399), reward(pupil, id, 4))],
  ])('is refused %s', async (_, add) => {
    const id = await apply();
    expect((await add(id)).code).toBe(500);
    expect([(await read(pupil, id)).data.reward, heldFor(id).map(({ fen }) => fen)]).toEqual([0, [200]]);
  });
});

describe.each([
  ['paid with money', 0],
  ['paid with a free try', 1],
])('a live question with a reward, %s, costs nothing', (_, tries) => {
  it.each<[string, string, (id: string) => unknown]>([
    ['when it times out', '-1', () => pass(15 * MINUTE)],
    ['when it is cancelled as a task', '-2', (id) => queue(pupil, 'joinQueue', id).then(() => cancelTask(pupil, id))],
    [
      'when its answerer gives up before she comes',
      '-2',
      (id) => act(chen, 'grab', id).then(() => cancelTask(chen, id)),
    ],
  ])('%s', async (_, state, end) => {
    addFreeTries(pupil, tries);
    online(chen);
    const [change, id] = [watchPurse(pupil), await ask()];
    expect((await reward(pupil, id, 4)).code).toBe(200);
    await end(id);
    await Promise.all([cancelTask(pupil, id), cancelTask(chen, id), evaluate(pupil, id)]);
    pass(30 * DAY);
    expect([change(), (await read(pupil, id)).data.state]).toEqual([UNTOUCHED, state]);
  });
});

describe('settling', () => {
  async function answered(body: object = {}, teacher: string = chen): Promise<string> {
    const id = await apply(body);
    await reward(pupil, id, 3);
    await queue(teacher, 'grab', id);
    await complete(teacher, id);
    return id;
  }

  it.each([
    ['the price and the reward', 0, {}, chen, { asker: [-500, 0, 0], earned: 500, subsidy: 0 }],
    [
      'a free try at the table’s price',
      1,
      { answererLevel: 3 },
      chen,
      { asker: [-300, 0, -1], earned: 1100, subsidy: 800 },
    ],
    ['a membership at the table’s price', 0, english, su, { asker: [-300, 0, 0], earned: 500, subsidy: 200 }],
    ['charity with the reward alone', 0, charity, chen, { asker: [-300, 0, 0], earned: 300, subsidy: 0 }],
  ])('pays %s, once', async (_, tries, body, teacher, { asker, earned, subsidy }) => {
    addFreeTries(pupil, tries);
    const [askers, teachers, device] = [watchPurse(pupil), watchPurse(teacher), online(teacher)];
    const funds = sumsOf(MARKETPLACE.holder).usable;
    const id = await answered(body, teacher);
    pass(SECOND);
    expect(teachers()).toEqual(UNTOUCHED);

    expect(await twenty(() => evaluate(pupil, id, { stars: 4 }))).toBe(1);
    expect((await read(pupil, id)).data).toMatchObject({
      state: '3',
      answererStars: 4,
      answererDesc: '{"solved":true}',
    });
    pass(0);
    pass(SECOND);
    expect([askers(), teachers(), funds - sumsOf(MARKETPLACE.holder).usable]).toEqual([asker, [earned, 0, 0], subsidy]);
    expect(device.messages()).toMatchObject([{ code: '5', tid: id, state: '4' }]);
  });

  it('pays nothing for a task to the family', async () => {
    bindings.add({ userId: otherPupil, partnerId: poor });
    const changes = [otherPupil, poor].map(watchPurse);
    const id = await apply({ kinds: '-1', answererId: poor }, otherPupil);
    await complete(poor, id);
    await evaluate(otherPupil, id);
    pass(0);
    expect((await read(poor, id)).data).toMatchObject({ state: '4', money: 0 });
    expect(changes.map((change) => change())).toEqual([UNTOUCHED, UNTOUCHED]);
  });

  it('comes without stars when nobody rates in time, however often the explanation is replaced', async () => {
    await settleSeededAnswer();
    const [change, id] = [watchPurse(su), await answered({}, su)];
    pass(settings.ratingSeconds * SECOND - 1);
    expect((await complete(su, id)).code).toBe(200);
    pass(0);
    expect(change()).toEqual(UNTOUCHED);
    pass(1);
    expect([change(), (await evaluate(pupil, id)).code]).toEqual([[500, 0, 0], 500]);
    const { state, answererStars } = (await read(pupil, id)).data;
    expect([state, answererStars]).toEqual(['4', undefined]);
  });

  it('follows the rating of a lesson that still runs, but not of a task that is only held', async () => {
    online(chen);
    const [lesson, task] = [await ask(), await apply({ answererId: chen })];
    expect((await evaluate(pupil, lesson)).code).toBe(500);
    await act(chen, 'grab', lesson);
    meetIn(lesson);
    const change = watchPurse(chen);
    expect([(await evaluate(pupil, lesson)).code, (await evaluate(pupil, task)).code]).toEqual([200, 500]);
    expect((await cancelTask(chen, lesson)).code).toBe(500);
    pass(0);
    expect(change()).toEqual([200, 0, 0]);
  });

  it.each([
    [chen, {}, 500],
    [otherPupil, {}, 500],
    [pupil, { stars: 0 }, 500],
    [pupil, { stars: 6 }, 500],
    [pupil, { stars: 2.5 }, 500],
    [pupil, { evaluateDesc: '好'.repeat(101) }, 500],
    [pupil, { evaluateDesc: '好'.repeat(100), stars: '1' }, 200],
  ])('takes only a sound evaluation from the asker (%#)', async (userId, body, code) => {
    expect((await evaluate(userId, await answered(), body)).code).toBe(code);
  });

  it.each([
    [4, [1, 1, 0]],
    [3, [0, 0, 0]],
    [2, [0, 0, 1]],
  ])('counts %i stars in the teacher’s profile and label, once', async (stars, gained) => {
    const id = await answered();
    const standing = () => {
      const { goodjobs, badjobs } = answererOf(chen, questions.get(id)!.labelCode)!;
      return [requireUser(chen).goodjob, goodjobs, badjobs];
    };
    const before = standing();
    await twenty(() => evaluate(pupil, id, { stars }));
    expect(standing().map((count, index) => count - before[index])).toEqual(gained);
  });

  it('must be over before the teacher’s account can be closed', async () => {
    online(su);
    await settleSeededAnswer();
    dissolveChannelsOf(su);
    const logOff = async () => (setUsableFen(su, 0), (await call(su, 'POST /velko/user/logoff')).msg);
    const lesson = await ask();
    await act(su, 'grab', lesson);
    const whileTeaching = await logOff();
    meetIn(lesson);
    await send(su, 'complete', lesson);
    const whileLessonUnrated = await logOff();
    await evaluate(pupil, lesson, { evaluateDesc: '{"solved":false}' });
    const id = await answered({}, su);
    const whileUnrated = await logOff();
    await evaluate(pupil, id);
    expect([whileTeaching, whileLessonUnrated, whileUnrated, await logOff()]).toEqual(
      Array(4).fill(expect.stringContaining('待结算')),
    );
    pass(0);
    expect(await logOff()).toBe('操作成功');
  });
});
