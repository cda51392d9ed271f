import { describe, expect, it } from 'vitest';
import type { Page } from '@/records/api-response';
import { MISSED_TEXT, type ListedQuestion, type QuestionQueueItem } from '@/records/question';
import { addFreeTries } from '../data/money/wallets';
import {
  OK,
  act,
  apply,
  ask,
  cancelTask,
  chen,
  he,
  lesson,
  online,
  otherPupil,
  poor,
  pupil,
  queue,
  read,
  reward,
  send,
  su,
  watchPurse,
} from '../data/questions/testing';
import { LABELS } from '../seeds/catalogue';
import { CHANNELS } from '../seeds/channel-table';
import { PAST_QUESTIONS } from '../seeds/question-table';
import { TASKS } from '../seeds/task-table';
import { call, useSeededServer } from '../testing';

useSeededServer();

const { unreadByPupil, unreadByTeacher, toBeRated } = PAST_QUESTIONS;
const ALL = { pageSize: 100, orderByColumn: 'create_time', isAsc: 'desc' };

const list = (userId: string, side: 'asker' | 'answerer' | 'channel', query: object = {}) =>
  call<Page<ListedQuestion>>(userId, `GET /velko/questions/${side}`, { ...ALL, ...query });
const ids = async (...request: Parameters<typeof list>) => (await list(...request)).rows.map(({ id }) => id);
const remove = (userId: string, id: string) => call(userId, 'POST /velko/questions/delete', { id });

describe("one's own questions", () => {
  it('are those of the login on that side, whatever ids are sent', async () => {
    expect(await ids(otherPupil, 'asker', { askerId: pupil })).toEqual([TASKS.rewarded.id, TASKS.english.id]);
    expect(await ids(pupil, 'answerer', { answererId: chen })).toEqual([]);
    expect(await ids(chen, 'asker', { askerId: pupil })).toEqual([]);
  });

  it.each<[string, 'asker' | 'answerer', object, Partial<ListedQuestion>]>([
    [pupil, 'asker', { labelCode: LABELS.physics.labelCode, state: '' }, { labelName: '物理' }],
    [pupil, 'asker', { answererId: su, labelName: '数学' }, { answererId: su, labelName: '数学' }],
    [pupil, 'asker', { state: '-1,-3', answererId: '' }, { state: '-1' }],
    [chen, 'answerer', { askerId: pupil, state: '1' }, { askerId: pupil, state: '1' }],
  ])('are narrowed for %s as %s by %j', async (userId, side, query, fields) => {
    const fitting = (await list(userId, side)).rows.filter((row) =>
      expect.objectContaining(fields).asymmetricMatch(row),
    );
    expect(fitting).not.toEqual([]);
    expect(await list(userId, side, { ...query, pageSize: 2 })).toMatchObject({
      rows: fitting.slice(0, 2),
      total: fitting.length,
    });
  });

  it('can be ordered by state, and the newest first within one', async () => {
    const { rows } = await list(chen, 'answerer', { orderByColumn: 'state,create_time ' });
    expect(rows.slice(0, 2).map(({ id }) => id)).toEqual([TASKS.held.id, TASKS.answered.id]);
    expect(rows.slice(2)).toEqual((await list(chen, 'answerer', { state: '4' })).rows);
  });

  it.each([
    ['with a free try', pupil, chen, {}, 2],
    ['in a channel that pays', poor, he, { channelCode: CHANNELS.evening.id }, 20],
  ])(
    'name no price to who asked %s, but to her teacher what it brings him',
    async (_, asker, answerer, body, money) => {
      addFreeTries(pupil, 1);
      const id = await apply(body, asker);
      await queue(answerer, 'grab', id);
      const lists = [await list(asker, 'asker'), await list(answerer, 'answerer')];
      expect(lists.map(({ rows }) => rows.find((row) => row.id === id)?.money)).toEqual([0, money]);
    },
  );

  it('are flagged where the caller has something to read', async () => {
    const flagged = async (...request: Parameters<typeof list>) =>
      (await list(...request)).rows.filter(({ answererFlag }) => answererFlag === '0').map(({ id }) => id);
    expect(await flagged(pupil, 'asker')).toEqual([unreadByPupil.id]);
    expect(await flagged(chen, 'answerer')).toEqual([unreadByTeacher.id]);
  });
});

describe('a lesson in which the two never met', () => {
  it.each<[string, (id: string) => Promise<unknown>]>([
    ['she gives up waiting', (id) => send(pupil, 'stopTiming', id)],
    ['he gives up waiting', (id) => send(chen, 'stopTiming', id).then(() => send(chen, 'complete', id))],
    ['he gives it back in its chat', (id) => cancelTask(chen, id)],
    ['both leave at once', (id) => Promise.all([pupil, chen].map((userId) => send(userId, 'stopTiming', id)))],
  ])('is on her list alone, where she can delete it, and both read why it is over: %s', async (_, end) => {
    const id = await lesson();
    await end(id);
    expect((await list(pupil, 'asker', { state: '-2' })).rows[0]).toMatchObject({ id, state: '-2' });
    expect(await ids(chen, 'answerer')).not.toContain(id);
    // Who is still on his way in reads the record, and leaves by the usual steps.
    expect(await Promise.all([send(chen, 'stopTiming', id), send(pupil, 'stopTiming', id)])).toEqual([OK, OK]);
    expect((await remove(chen, id)).code).toBe(500);
    expect((await remove(pupil, id)).code).toBe(200);
    expect(await ids(pupil, 'asker')).not.toContain(id);
    for (const userId of [pupil, chen])
      expect((await read(userId, id)).data.timing).toMatchObject({ timingFlag: '2', endText: MISSED_TEXT });
  });

  it.each([
    ['she has written while she waited', pupil, true, ['1', '0']],
    ['she writes afterwards', pupil, false, ['1', '0']],
    ['he writes afterwards', chen, false, ['0', '1']],
  ])('is on his list too once %s, with a mark for the other one', async (_, writer, isEarly, flags) => {
    const id = await lesson();
    const write = () => call(writer, 'POST /velko/questionsChat/push', { relationId: id, content: '{"txt":"在吗"}' });
    if (isEarly) await write();
    await send(chen, 'stopTiming', id);
    if (!isEarly) await write();
    const rows = async () => [...(await list(pupil, 'asker')).rows, ...(await list(chen, 'answerer')).rows];
    const listed = async () => (await rows()).filter((row) => row.id === id).map(({ answererFlag }) => answererFlag);
    expect(await listed()).toEqual(flags);
    await remove(pupil, id);
    expect(await listed()).toEqual([]);
  });
});

describe('deleting a question', () => {
  it('gives price and reward back once, and takes it off every list', async () => {
    const purse = watchPurse(pupil);
    const channelCode = CHANNELS.geometry.id;
    const id = await apply({ channelCode });
    await reward(pupil, id, 3);
    expect(await ids(pupil, 'channel', { channelCode })).toContain(id);
    expect([(await remove(pupil, id)).code, (await remove(pupil, id)).code]).toEqual([200, 200]);
    expect(purse()).toEqual([0, 0, 0]);
    expect([...(await ids(pupil, 'asker')), ...(await ids(pupil, 'channel', { channelCode }))]).not.toContain(id);
    for (const queued of ['mine', 'queryTasksPage']) {
      const { rows } = await call<Page<QuestionQueueItem>>(pupil, `GET /velko/questionsQueue/${queued}`, ALL);
      expect(rows.map(({ questionId }) => questionId)).not.toContain(id);
    }
  });

  it('withdraws its offers, so that a grab comes too late', async () => {
    const teacher = online(chen);
    const id = await ask();
    await remove(pupil, id);
    expect(teacher.codes()).toBe('12');
    expect((await act(chen, 'grab', id)).msg).toBe('用户答疑取消');
  });

  it('is for its asker alone, and only until somebody has taken it', async () => {
    const id = await apply();
    expect((await remove(otherPupil, id)).msg).toBe('只能删除自己的提问');
    await queue(chen, 'grab', id);
    for (const taken of [id, toBeRated.id]) expect((await remove(pupil, taken)).msg).toBe('问题已有答主承接，不能删除');
    expect(await ids(pupil, 'asker')).toContain(id);
  });
});
