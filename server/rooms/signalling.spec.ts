import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { QuestionKinds } from '@/records/question';
import { CALLS_NAMESPACE } from '@/records/signalling';
import { questions } from '../data/questions/questions';
import { startSession } from '../data/login/sessions';
import { PEOPLE } from '../seeds/people';
import { meetDeadlines } from '../frame/deadlines';
import { settings } from '../frame/settings';
import { call, useSeededServer } from '../testing';
import { HOUR } from '../frame/time';
import { next, questionOf, useSockets } from './testing';

useSeededServer();
const connect = useSockets();

const [pupil, teacher, stranger] = [PEOPLE.pupil.id, PEOPLE.teacher.id, PEOPLE.secondTeacher.id];

let questionId: string;
let channel: string;

beforeEach(() => {
  questionId = questionOf(pupil, teacher);
  channel = `A${questionId}`;
});

async function tokenOf(userId: string, channelName: string): Promise<string> {
  return (await call<{ token: string }>(userId, 'POST /system/oss/getRtcToken', { channelName })).token;
}

async function joined(userId: string, request: object = {}) {
  const socket = await connect(CALLS_NAMESPACE, { token: startSession(userId) });
  const received: unknown[][] = [];
  socket.onAny((event, fromUserId) => received.push(event === 'expelled' ? [event] : [event, fromUserId]));
  const others: string[] | null = await socket.emitWithAck('join', { channel, ...request });
  // A refused join changes nothing, and is answered after all that came before it.
  const news = () => socket.emitWithAck('join', {}).then(() => received.splice(0));
  return { socket, others, news };
}

describe('a channel', () => {
  it('needs a login', async () => {
    await expect(connect(CALLS_NAMESPACE, { token: await tokenOf(pupil, channel) })).rejects.toThrow('Not logged in');
  });

  it.each<[string, string, () => Promise<string> | undefined, boolean]>([
    ['lets in a party with its token', pupil, () => tokenOf(pupil, channel), true],
    ['lets in a party without a token', pupil, () => undefined, true],
    ['refuses a stranger without a token', stranger, () => undefined, false],
    ['refuses a stranger with a party’s token', stranger, () => tokenOf(pupil, channel), false],
    ['refuses the other party’s token', pupil, () => tokenOf(teacher, channel), false],
    ['refuses the token of another channel', pupil, () => tokenOf(pupil, settings.testChannel), false],
    [
      'refuses an old token',
      pupil,
      () => tokenOf(pupil, channel).finally(() => vi.setSystemTime(Date.now() + HOUR)),
      false,
    ],
  ])('%s', async (_, userId, token, isIn) => {
    expect((await joined(userId, { token: await token() })).others).toEqual(isIn ? [] : null);
  });

  it('introduces a newcomer, passes signals among its members only, and tells who left', async () => {
    const first = await joined(pupil);
    const second = await joined(teacher);
    const elsewhere = await joined(stranger, { channel: settings.testChannel });
    expect(second.others).toEqual([pupil]);

    elsewhere.socket.emit('signal', pupil, {});
    second.socket.emit('signal', stranger, {}).emit('signal', pupil, {});
    await second.news();
    expect([await elsewhere.news(), await first.news()]).toEqual([[], [['signal', teacher]]]);

    second.socket.disconnect();
    expect(await next(first.socket, 'left')).toBe(teacher);
  });

  it('gives a user’s place to the newer connection, and the end of the older one disturbs nobody', async () => {
    const other = await joined(teacher);
    const older = await joined(pupil);
    const newer = await joined(pupil);
    older.socket.emit('signal', teacher, {});
    expect(await older.news()).toEqual([['expelled']]);
    older.socket.disconnect();
    newer.socket.emit('signal', teacher, {});
    await newer.news();
    expect(newer.others).toEqual([teacher]);
    expect(await other.news()).toEqual([
      ['left', pupil],
      ['signal', pupil],
    ]);
  });

  it('leaves the call with the device that was entered last, also when an earlier one comes late', async () => {
    const newer = await joined(pupil, { entryId: 'newer', age: 1000 });
    const older = await joined(pupil, { entryId: 'older', age: 20_000 });
    expect([older.others, await newer.news()]).toEqual([null, []]);
    expect((await joined(teacher)).others).toEqual([pupil]);
  });

  it.each<[string, QuestionKinds, () => string]>([
    ['lesson', '0', () => channel],
    ['video purchase', '-3', () => questionId],
  ])('ends a minute after its %s', async (_, kinds, name) => {
    questions.update(questionId, { kinds });
    const members = [await joined(pupil, { channel: name() }), await joined(teacher, { channel: name() })];
    const newsAfter = (ms: number) => {
      questions.update(questionId, { state: '4', stateTime: Date.now() - ms });
      meetDeadlines();
      return Promise.all(members.map(({ news }) => news()));
    };
    await newsAfter(0);
    expect(await newsAfter(30_000)).toEqual([[], []]);
    const expelled = expect.arrayContaining([['expelled']]);
    expect(await newsAfter(70_000)).toEqual([expelled, expelled]);
    members[0].socket.emit('signal', teacher, {});
    expect([await members[0].news(), await members[1].news()]).toEqual([[], []]);
  });

  it('shows nobody to a member who has stayed on after the room passed to another', async () => {
    const former = await joined(teacher);
    questions.update(questionId, { answererId: stranger });
    expect((await joined(pupil)).others).toEqual([]);
    expect(await former.news()).toEqual([['expelled']]);
  });
});
