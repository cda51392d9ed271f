import { describe, expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { QuestionChatLog, QuestionQueueItem } from '@/records/question';
import { bindings } from '../data/bindings';
import { act, apply, ask, bar, cancelTask, complete, evaluate, online, pass } from '../data/questions/testing';
import { REPLY, queue, read } from '../data/questions/testing';
import { chen, otherPupil, poor, pupil, su, useStillClock } from '../data/questions/testing';
import { forgetUser } from '../frame/store';
import { MINUTE } from '../frame/time';
import { connectDevice } from '../push/testing';
import { mayEnter } from '../rooms/room-access';
import { relay } from '../rooms/testing';
import { CHANNEL_QUESTIONS } from '../seeds/channel-table';
import { PAST_QUESTIONS } from '../seeds/question-table';
import { TASKS } from '../seeds/task-table';
import { call, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const { id } = TASKS.held;

const write = (userId: string, relationId: string, content: unknown = { txt: '在吗' }, more: object = {}) =>
  call<Data<string>>(userId, 'POST /velko/questionsChat/push', {
    relationId,
    content: JSON.stringify(content),
    ...more,
  });
const load = (userId: string, relationId: string, more: object = {}) =>
  call<Page<QuestionChatLog>>(userId, 'GET /velko/questionsChat/loadPage', {
    relationId,
    orderByColumn: 'create_time',
    isAsc: 'desc',
    ...more,
  });
const mine = async (userId: string, query: object = {}) =>
  (await call<Page<QuestionQueueItem>>(userId, 'GET /velko/questionsQueue/mine', query)).rows;

async function lesson(): Promise<string> {
  online(chen);
  const asked = await ask();
  await act(chen, 'grab', asked);
  return asked;
}

function familyTask(): Promise<string> {
  bindings.add({ userId: pupil, partnerId: chen });
  return apply({ kinds: '-1', answererId: chen });
}

const taskForChen = () => apply({ answererId: chen });

async function bound(userId: string, partnerId: string): Promise<string> {
  bindings.add({ userId, partnerId });
  return taskForChen();
}

async function thenBy(step: typeof cancelTask): Promise<string> {
  const asked = await taskForChen();
  expect((await step(chen, asked)).code).toBe(200);
  return asked;
}

describe('who takes part', () => {
  it.each<[string, string, () => string | Promise<string>, reads: boolean, writes: boolean]>([
    ['the answerer of a lesson', chen, lesson, true, true],
    ['a stranger to a lesson', otherPupil, lesson, false, false],
    ['the family’s answerer', chen, familyTask, true, true],
    ['a stranger to the family', otherPupil, familyTask, false, false],
    ['a stranger to a task', otherPupil, () => id, true, true],
    ['one whom its asker has barred', otherPupil, () => (bar(pupil, otherPupil), id), true, false],
    ['one who has barred its answerer', otherPupil, () => (bar(otherPupil, chen), id), true, false],
    ['a stranger, once its asker’s account is closed', otherPupil, () => (forgetUser(pupil), id), false, false],
    ['a stranger, once its answerer’s is', otherPupil, () => (forgetUser(chen), TASKS.answered.id), false, false],
    ['the one whom a task is for', chen, taskForChen, true, true],
    ['a stranger to such a task', otherPupil, taskForChen, false, false],
    ['another teacher, once it is answered', su, () => thenBy(complete), false, false],
    ['another teacher, once it is given back', su, () => thenBy(cancelTask), true, true],
    ['the parent whom its asker has bound', poor, () => bound(pupil, poor), true, true],
    ['somebody who has bound its asker', poor, () => bound(poor, pupil), false, false],
  ])('%s', async (_, userId, prepare, reads, writes) => {
    const questionId = await prepare();
    const reply = call(userId, 'POST /velko/questionsReply/loadWithQuestionId', { questionId });
    const reading = [await read(userId, questionId), await load(userId, questionId), await reply];
    const notice = { type: 'chat', questionId, byGuest: '1' };
    const writing = [await write(userId, questionId), await relay(userId, pupil, notice)];
    expect(reading.map(({ code }) => code === 200)).toEqual([reads, reads, reads]);
    expect([...writing.map(({ code }) => code === 200), mayEnter(userId, questionId)]).toEqual([
      writes,
      writes,
      writes,
    ]);
  });

  it('a black list parts its two, but for a running lesson, and only whose it is reads why', async () => {
    const [asked, { texts }] = [await lesson(), connectDevice(pupil)];
    const answers = async () => {
      const lines = [await write(chen, asked), await write(pupil, asked)];
      const notice = await relay(chen, pupil, { type: 'chat', questionId: asked });
      const heard = texts.filter((text) => text.includes('"chat"')).length;
      return [...lines.map(({ msg }) => msg), notice.code, heard, mayEnter(chen, asked)];
    };
    bar(pupil, chen);
    const running = await answers();
    await cancelTask(chen, asked);
    expect([running, await answers()]).toEqual([
      ['操作成功', '操作成功', 200, 1, true],
      ['您不能在该问题下留言', '对方在您的黑名单中，移出后才能留言', 200, 1, false],
    ]);
  });

  it.each([
    ['has blocked its answerer', () => bar(pupil, chen)],
    ['has closed her account', () => forgetUser(pupil)],
  ])('a task is explained without an error for an asker who %s, and without a sound', async (_, leave) => {
    const { texts } = connectDevice(pupil);
    leave();
    const { askerId } = (await read(chen, id)).data;
    const answers = [await complete(chen, id), await relay(chen, askerId, { type: 'chat', questionId: id })];
    expect([...answers.map(({ code }) => code), texts]).toEqual([200, 200, []]);
  });

  it('who has blocked her answerer still finds, hears and rates what he has explained', async () => {
    bar(pupil, chen);
    await complete(chen, id);
    const reply = await call(pupil, 'POST /velko/questionsReply/loadWithQuestionId', { questionId: id });
    expect([(await mine(pupil))[0], reply]).toMatchObject([{ questionId: id, askerFlag: '0' }, { data: REPLY }]);
    expect((await evaluate(pupil, id)).code).toBe(200);
  });

  it('who was only offered a question reads its record, but not its chat', async () => {
    online(su);
    const asked = await ask();
    expect([(await read(su, asked)).code, (await load(su, asked)).code]).toEqual([200, 500]);
  });

  it('a guest notifies nobody but the asker, and has no way into the live room', async () => {
    const notice = { type: 'chat', questionId: id };
    const answers = [await relay(otherPupil, chen, notice), await relay(pupil, otherPupil, notice)];
    expect([...answers.map(({ code }) => code), mayEnter(otherPupil, `A${id}`)]).toEqual([500, 500, false]);
  });
});

describe('messages', () => {
  it('bear their true sender and only the five fields, the newest first even within a second', async () => {
    const forged = { fromUserId: chen, fromUserName: '陈老师' };
    for (const txt of ['一', '二', '三']) await write(pupil, id, { pic: null, txt, html: '<b>' }, forged);
    const { rows, total } = await load(chen, id, { pageSize: 2 });
    const stored = (txt: string) => JSON.stringify({ txt, pic: '', voice: '', video: '', file: '' });
    expect([rows.map(({ content }) => content), total]).toEqual([[stored('三'), stored('二')], 3]);
    expect(rows[0]).toMatchObject({ relationId: id, fromUserId: pupil, fromUserName: '小满' });
  });

  it.each([{}, { txt: '', pic: null }, '在吗', [], { txt: '看', file: 'javascript:1' }, { voice: 'blob:x' }])(
    'are refused as %j',
    async (content) =>
      expect([(await write(pupil, id, content)).code, (await load(pupil, id)).total]).toEqual([500, 0]),
  );

  it('of a task for one answerer are read by whoever takes it next, and by no other', async () => {
    const asked = await taskForChen();
    await write(pupil, asked, { txt: '只讲第二问' });
    await cancelTask(chen, asked);
    await write(pupil, asked, { txt: '谁来讲' });
    const totals = async () => [(await load(su, asked)).total, (await load(otherPupil, asked)).total];
    const inHall = await totals();
    await queue(su, 'grab', asked);
    expect([inHall, await totals()]).toEqual([
      [1, 1],
      [2, 1],
    ]);
  });

  it('are deleted by their author alone', async () => {
    const { data: messageId } = await write(chen, id);
    const remove = async (userId: string) =>
      (await call(userId, 'POST /velko/questionsChat/delete', { id: messageId })).code;
    expect([await remove(pupil), await remove(chen), (await load(pupil, id)).total]).toEqual([500, 200, 0]);
  });
});

describe('unread marks', () => {
  it('are set for the other side and cleared for one’s own, whatever side is claimed', async () => {
    const { updateTime } = (await read(pupil, id)).data;
    pass(MINUTE);
    const setRead = (userId: string, kinds: string) =>
      call(userId, 'POST /velko/questionsQueue/setRead', { questionId: id, kinds });
    const steps = [
      () => write(pupil, id, { txt: '在吗' }, { byme: '0' }),
      () => write(otherPupil, id, { txt: '同问' }, { byme: '1' }),
      () => setRead(otherPupil, 'ANSWERER'),
      () => setRead(pupil, 'ANSWERER'),
      () => setRead(chen, 'ASKER'),
    ];
    const flags = [];
    for (const step of steps) {
      await step();
      const row = (await mine(pupil)).find(({ questionId }) => questionId === id)!;
      flags.push(row.askerFlag + row.answererFlag);
    }
    expect([flags, (await read(pupil, id)).data.updateTime]).toEqual([['10', '00', '00', '10', '11'], updateTime]);
  });

  it('wait for who is away as his explanation comes, also when it is replaced', async () => {
    const flag = async () => (await mine(pupil)).find(({ questionId }) => questionId === id)!.askerFlag;
    const flags = [];
    for (let count = 0; count < 2; count++) {
      await complete(chen, id);
      flags.push(await flag());
      await call(pupil, 'POST /velko/questionsQueue/setRead', { questionId: id });
      flags.push(await flag());
    }
    expect(flags).toEqual(['0', '1', '0', '1']);
  });

  it('come first among the caller’s own questions of every kind', async () => {
    const [live, family, own] = [await lesson(), await familyTask(), await apply({}, chen)];
    await write(pupil, TASKS.answered.id);
    const idsOf = async (query: object) => (await mine(chen, query)).map(({ questionId }) => questionId);
    const unread = [TASKS.answered.id, PAST_QUESTIONS.unreadByTeacher.id];
    expect(await idsOf({ answererId: chen, pageSize: 6 })).toEqual([
      ...unread,
      family,
      live,
      CHANNEL_QUESTIONS.timed,
      id,
    ]);
    expect([await idsOf({ askerId: chen }), await idsOf({ askerId: otherPupil })]).toEqual([[own], []]);
  });
});

it('closes the chat of a task that its asker has deleted, which she alone still reads', async () => {
  await write(su, TASKS.open.id);
  expect((await call(pupil, 'POST /velko/questions/delete', { id: TASKS.open.id })).code).toBe(200);
  const tried = [su, pupil].flatMap((userId) => [read, load, write].map((attempt) => attempt(userId, TASKS.open.id)));
  const notice = relay(su, pupil, { type: 'chat', questionId: TASKS.open.id, byGuest: '1' });
  const codes = (await Promise.all([...tried, notice])).map(({ code }) => code);
  expect(codes).toEqual([500, 500, 500, 200, 200, 500, 500]);
});
