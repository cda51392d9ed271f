import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import { LOST_GRAB_TEXT } from '@/records/push-messages';
import type { QuestionQueueItem, QuestionReply } from '@/records/question';
import { bindings } from '../data/bindings';
import { dissolveChannelsOf } from '../data/channels/testing';
import { requireQuestion } from '../data/questions/questions';
import { act, apply, ask, cancelTask, complete, evaluate, postTask, queue, read } from '../data/questions/testing';
import { REPLY, bar, codesOf, meetIn, online, pass, useStillClock, watchPurse } from '../data/questions/testing';
import { chen, he, otherPupil, poor, pupil, su, uncertified } from '../data/questions/testing';
import { addFreeTries, wallets } from '../data/money/wallets';
import { noticesOf } from '../data/notices';
import { FORMER_USER } from '../frame/store';
import { settings } from '../frame/settings';
import { DAY, HOUR, MINUTE } from '../frame/time';
import { LABELS } from '../seeds/catalogue';
import { GOODS } from '../seeds/goods-table';
import { TASKS } from '../seeds/task-table';
import { UPLOADED, call, setUsableFen, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const { maths, physics, english } = LABELS;

const list = (userId: string, name: 'find' | 'queryTasksPage', query: object) =>
  call<Page<QuestionQueueItem>>(userId, `GET /velko/questionsQueue/${name}`, {
    orderByColumn: 'create_time',
    isAsc: 'desc',
    ...query,
  });
const idsOf = ({ rows }: Page<QuestionQueueItem>) => rows.map(({ questionId }) => questionId);
const replyOf = (userId: string, questionId: string) =>
  call<Data<QuestionReply | undefined>>(userId, 'POST /velko/questionsReply/loadWithQuestionId', { questionId });

describe('posting a task', () => {
  it('rings nobody, is priced by the question and never times out', async () => {
    const devices = [pupil, chen].map(online);
    const id = await apply({ batch: '1', content: '第二问' });
    pass(30 * DAY);
    expect((await read(pupil, id)).data).toMatchObject({
      state: '0',
      kinds: '1',
      batch: '0',
      money: 2,
      content: '第二问',
    });
    expect(devices.flatMap((device) => device.messages()).filter(({ tid }) => tid === id)).toEqual([]);
  });

  it.each<[string, object, () => unknown, string?]>([
    ['a certified teacher', { answererId: chen }, () => 0, '1'],
    ['a bound account', { kinds: '-1', answererId: poor }, () => bindings.add({ userId: pupil, partnerId: poor }), '1'],
    ['a teacher of another label', { answererId: chen, labelCode: english.labelCode }, () => 0],
    ['a teacher who has barred the asker', { answererId: chen }, () => bar(chen, pupil)],
    ['a teacher passed off as family', { kinds: '-1', answererId: chen }, () => 0],
    ['nobody, as family', { kinds: '-1' }, () => 0],
    ['nobody, as another free kind', { kinds: '-2' }, () => 0],
  ])('for %s', async (_, body, prepare, state) => {
    prepare();
    const change = watchPurse(pupil);
    const { code, data: id } = await postTask(pupil, body);
    if (state) expect((await read(pupil, id)).data).toMatchObject({ ...body, state });
    else expect([code, change()]).toEqual([500, [0, 0, 0]]);
  });

  it('for oneself is refused, or a free try would become money', async () => {
    addFreeTries(chen, 1);
    expect((await postTask(chen, { answererId: chen })).code).toBe(500);
  });
});

describe('publishing a live question', () => {
  it('withdraws its offers for good, and keeps its id and money', async () => {
    const devices = [pupil, chen].map(online);
    const change = watchPurse(pupil);
    const id = await ask({ cfg: JSON.stringify({ online: `${chen},${su}` }) });
    expect((await queue(pupil, 'joinQueue', id)).code).toBe(200);
    expect((await act(chen, 'grab', id)).code).toBe(500);
    const late = online(su);
    pass(20 * MINUTE);
    expect((await read(he, id)).data).toMatchObject({ state: '0', kinds: '1', cfg: '{}' });
    expect((await queue(he, 'grab', id)).code).toBe(200);
    expect([codesOf([...devices, late]), change()]).toEqual([
      ['!', '12', ''],
      [-200, 200, 0],
    ]);
  });

  it.each<[string, object, string, (id: string) => unknown]>([
    ['by somebody else', {}, chen, () => 0],
    ['by the minute', { batch: '1' }, pupil, () => 0],
    ['once it is taken', {}, pupil, (id) => act(chen, 'grab', id)],
    ['once it is cancelled', {}, pupil, (id) => act(pupil, 'cancel', id)],
  ])('is refused %s', async (_, body, userId, prepare) => {
    online(chen);
    const id = await ask(body);
    await prepare(id);
    expect([(await queue(userId, 'joinQueue', id)).code, (await read(pupil, id)).data.kinds]).toEqual([500, '0']);
  });
});

describe('a search that her phone has slept through', () => {
  const photo = { imgUrl: UPLOADED };

  it.each<[string, object, string]>([
    ['a photograph', photo, '0'],
    ['words alone', {}, '-1'],
    ['minutes', { ...photo, batch: '1' }, '-1'],
    ['a service', { ...photo, channelCode: `CW${GOODS.service.id}` }, '-1'],
  ])('leaves only what can become a task: %s', async (_, body, state) => {
    const id = await ask(body);
    pass(15 * MINUTE);
    expect((await read(pupil, id)).data.state).toBe(state);
  });

  it('ends in a task once she wakes, paid once, and in nobody’s lesson before', async () => {
    online(chen);
    const [change, id] = [watchPurse(pupil), await ask(photo)];
    pass(20 * MINUTE);
    const late = online(su);
    expect([(await act(chen, 'grab', id)).code, (await act(su, 'grab', id)).code]).toEqual([500, 500]);
    expect((await queue(pupil, 'joinQueue', id)).code).toBe(200);
    pass(DAY);
    expect([idsOf(await list(he, 'find', maths)).includes(id), change()]).toEqual([true, [-200, 200, 0]]);
    expect(late.codes()).toBe('');
  });

  it.each<[string, string, number, (id: string) => unknown]>([
    ['at once when she calls it off', '-2', 0, (id) => act(pupil, 'cancel', id)],
    ['after an hour, and she is told', '-1', 1, () => pass(HOUR)],
  ])('gives the money back %s', async (_, state, count, end) => {
    const [change, id] = [watchPurse(pupil), await ask(photo)];
    const noticeCount = noticesOf(pupil).length;
    pass(15 * MINUTE);
    pass(HOUR - 1);
    expect(change()).toEqual([-200, 200, 0]);
    await end(id);
    pass(DAY);
    expect([(await read(pupil, id)).data.state, change()]).toEqual([state, [0, 0, 0]]);
    expect(noticesOf(pupil).length - noticeCount).toBe(count);
  });
});

describe('the hall', () => {
  it('pages the open tasks of the asked labels', async () => {
    await ask();
    await cancelTask(pupil, await apply());
    online(otherPupil);
    const query = { labelCode: `${maths.labelCode},${physics.labelCode}`, pageSize: 3 };
    const [first, second] = [await list(chen, 'find', query), await list(chen, 'find', { ...query, pageNum: 2 })];
    const { rewarded, equation, parabola, open } = TASKS;
    expect([idsOf(first), idsOf(second), first.total]).toEqual([[rewarded.id, equation.id, parabola.id], [open.id], 4]);
    expect(first.rows.slice(0, 2)).toMatchObject([
      { askerName: '林一诺', money: 2, reward: 5, mode: '2', online: true },
      { askerName: '周子墨', money: 2, reward: 0, online: false },
    ]);
  });

  it('marks what a membership covers', async () => {
    await apply({ labelCode: english.labelCode });
    expect((await list(su, 'find', { labelCode: english.labelCode })).rows).toMatchObject([
      { mode: '1' },
      { mode: '2' },
    ]);
  });

  it.each([
    [chen, [true, true, false]],
    [he, [true, false, false]],
  ])('shows %s the taken ones too, with an id only to go on with', async (userId, hasId) => {
    bindings.add({ userId: pupil, partnerId: chen });
    await apply({ kinds: '-1', answererId: chen, labelCode: physics.labelCode });
    await cancelTask(pupil, await apply({ labelCode: physics.labelCode }));
    const found = await list(userId, 'queryTasksPage', { labelCode: physics.labelCode });
    expect(idsOf(found)).toEqual([TASKS.open.id, TASKS.held.id, TASKS.answered.id]);
    expect(found.rows.map((row) => 'id' in row)).toEqual(hasId);
  });

  it('shows a task for one teacher to him and its asker, and to all once he has given it back', async () => {
    const id = await apply({ answererId: chen });
    const readers = async () => {
      const lists = [pupil, chen, su, otherPupil].map((userId) => list(userId, 'queryTasksPage', { pageSize: 100 }));
      return (await Promise.all(lists)).map((found) => idsOf(found).includes(id));
    };
    expect(await readers()).toEqual([true, true, false, false]);
    await cancelTask(chen, id);
    expect(await readers()).toEqual([true, true, true, true]);
    await queue(su, 'grab', id);
    expect(await readers()).toEqual([true, true, true, true]);
  });

  it.each(['find', 'queryTasksPage'] as const)('hides from %s what lies across a black list', async (name) => {
    bar(chen, otherPupil);
    bar(poor, chen);
    const { rows } = await list(chen, name, { labelCode: maths.labelCode });
    expect(new Set(rows.map(({ askerId }) => askerId))).toEqual(new Set([pupil]));
  });
});

describe('grabbing a task', () => {
  it('has one winner, who may repeat it, and is told to the asker alone', async () => {
    const devices = [pupil, chen, su].map(online);
    const id = await apply();
    const answers = await Promise.all([chen, su, chen].map((userId) => queue(userId, 'grab', id)));
    expect(answers.map(({ msg }) => msg)).toEqual(['操作成功', LOST_GRAB_TEXT, '操作成功']);
    expect((await read(pupil, id)).data).toMatchObject({ state: '1', answererName: '陈老师' });
    expect([codesOf(devices), (await cancelTask(pupil, id)).code]).toEqual([['!', '', ''], 500]);
  });

  it.each<[string, string, () => Promise<string>]>([
    ['without a certificate', uncertified, () => apply()],
    [
      'on the same name in another scene',
      su,
      () => {
        const { labelCode } = LABELS.universityEnglish;
        return call(su, 'POST /velko/userAnswerer/delete', { labelCode }).then(() => apply({ labelCode }));
      },
    ],
    ['below the asked level', su, () => apply({ answererLevel: 3 })],
    ['of one’s own', chen, () => apply({}, chen)],
    ['across a black list', chen, () => (bar(pupil, chen), apply())],
    ['that is a live question', chen, () => ask()],
    ['that is cancelled', chen, () => apply().then((id) => cancelTask(pupil, id).then(() => id))],
  ])('is refused %s', async (_, userId, prepare) => {
    const id = await prepare();
    expect([(await queue(userId, 'grab', id)).code, (await read(pupil, id)).data.answererId]).toEqual([500, '']);
  });
});

describe('letting go', () => {
  const closeAccount = async (userId: string) => {
    dissolveChannelsOf(userId);
    setUsableFen(userId, 0);
    expect((await call(userId, 'POST /velko/user/logoff')).code).toBe(200);
    pass(0);
  };

  it.each<[string, (id: string) => unknown]>([
    ['gives it back', (id) => cancelTask(su, id)],
    ['has kept it for 7 days', () => pass(1)],
    ['closes the account', () => closeAccount(su)],
  ])('opens a task again, with its money, when the holder %s', async (_, letGo) => {
    const [change, id] = [watchPurse(pupil), await apply()];
    pass(DAY);
    await queue(su, 'grab', id);
    pass(7 * DAY - 1);
    expect([(await cancelTask(he, id)).code, (await read(pupil, id)).data.state]).toEqual([500, '1']);
    const asker = online(pupil);
    await letGo(id);
    expect((await read(pupil, id)).data).toMatchObject({ state: '0', answererId: '', answererName: '' });
    expect([change(), asker.codes(), (await queue(he, 'grab', id)).code]).toEqual([[-200, 200, 0], '!', 200]);
  });

  it('ends a lesson with a push to its asker, and a task for the family without', async () => {
    const [asker] = [pupil, chen].map(online);
    bindings.add({ userId: pupil, partnerId: chen });
    const ids = [await ask(), await apply({ kinds: '-1', answererId: chen })];
    await act(chen, 'grab', ids[0]);
    meetIn(ids[0]);
    for (const id of ids) await cancelTask(chen, id);
    const states = ids.map(async (id) => (await read(pupil, id)).data.state);
    expect(await Promise.all(states)).toEqual(['-3', '-3']);
    expect(asker.messages()).toMatchObject([{ code: '3' }, { code: '2', tid: ids[0] }]);
  });

  it('ends the tasks of a closed account as soon as they are open', async () => {
    const [open, held] = [TASKS.charity.id, TASKS.equation.id];
    await queue(chen, 'grab', held);
    await closeAccount(poor);
    const states = () => [open, held].map((id) => requireQuestion(id).state);
    expect(states()).toEqual(['-1', '1']);
    await cancelTask(chen, held);
    pass(0);
    expect([states(), wallets.get(FORMER_USER), wallets.get(poor)]).toEqual([['-1', '-1'], undefined, undefined]);
  });
});

describe('an explanation', () => {
  const { id } = TASKS.held;

  it('is stored for every reader, and can be replaced until the evaluation', async () => {
    const countTexts = () => readdirSync(join(settings.dataDir, 'files/texts')).length;
    const textsBefore = countTexts();
    expect((await replyOf(pupil, id)).data).toBeUndefined();
    await complete(chen, id);
    const longer = { duration: 1800, imgUrl: 'https://files.test/b', content: JSON.stringify(['x'.repeat(5_000_000)]) };
    await complete(chen, id, longer);
    expect((await read(pupil, id)).data).toMatchObject({ state: '2', duration: 1800 });
    expect((await cancelTask(chen, id)).code).toBe(500);
    await evaluate(pupil, id);
    expect((await complete(chen, id)).code).toBe(500);
    expect((await replyOf(otherPupil, id)).data).toMatchObject({ ...REPLY, ...longer, questionId: id });
    expect(countTexts() - textsBefore).toBe(1);
  });

  it('names its pictures by the host under which the reader knows the server, wherever its pieces end', async () => {
    const pictures = (url: string) => JSON.stringify(Array(50_000).fill({ url, text: '“画图”\n' }));
    await complete(chen, id, { content: pictures(UPLOADED.replace('localhost', '192.168.1.5')) });
    expect((await replyOf(pupil, id)).data?.content === pictures(UPLOADED)).toBe(true);
  });

  it.each([
    [he, {}],
    [pupil, {}],
    [chen, { voiceUrl: '' }],
    [chen, { voiceUrl: 'javascript:1' }],
    [chen, { imgUrl: 'data:,' }],
    [chen, { duration: 0 }],
    [chen, { content: '{' }],
  ])('from %s with %o is refused', async (userId, body) => {
    expect([(await complete(userId, id, body)).code, (await read(pupil, id)).data.state]).toEqual([500, '1']);
  });

  it('does not end a lesson, and one for the family is closed to strangers', async () => {
    online(chen);
    bindings.add({ userId: pupil, partnerId: chen });
    const [lesson, family] = [await ask(), await apply({ kinds: '-1', answererId: chen })];
    await act(chen, 'grab', lesson);
    const answers = [await complete(chen, lesson), await complete(chen, family), await replyOf(su, family)];
    expect(answers.map(({ code }) => code)).toEqual([500, 200, 500]);
  });
});
