import { beforeEach, describe, expect, it } from 'vitest';
import { pass, useStillClock } from '../data/questions/testing';
import { SECOND } from '../frame/time';
import { questionOf, relay } from '../rooms/testing';
import { PEOPLE } from '../seeds/people';
import { TASKS } from '../seeds/task-table';
import { call, useSeededServer } from '../testing';
import { connectDevice } from './testing';

useSeededServer();

const [pupil, teacher, parent] = [PEOPLE.pupil.id, PEOPLE.teacher.id, PEOPLE.parent.id];
const RELAY = 'POST /system/oss/sendPtpMessage';
const peek = (fromUserId: string) => ({ type: 'peek', kinds: 'request', fromUserId });
const PICTURE = { type: 'peek', kinds: 'response', url: 'https://example.test/desk.jpg' };

type Case = [name: string, from: string, to: string, message: () => object];

let questionId: string;

beforeEach(() => {
  questionId = questionOf(pupil, teacher);
});

describe('the relay', () => {
  it.each<Case>([
    ['a chat notice to the answerer', pupil, teacher, () => ({ type: 'chat', questionId })],
    [
      'a chat notice to the asker, with the id as a number',
      teacher,
      pupil,
      () => ({ type: 'chat', questionId: +questionId }),
    ],
    [
      'a chat notice from a task’s reader',
      parent,
      pupil,
      () => ({ type: 'chat', questionId: TASKS.held.id, byGuest: '1' }),
    ],
    ['a peek at the user who has bound the sender', parent, pupil, () => peek(parent)],
  ])('passes on %s as it was written', async (_, from, to, message) => {
    const device = connectDevice(to);
    const data = JSON.stringify(message(), null, 1);
    expect(await call(from, RELAY, { to, data })).toMatchObject({ code: 200 });
    expect(device.texts).toEqual([data]);
  });

  it.each<Case>([
    ['news of the dispatch', pupil, teacher, () => ({ type: 'solve', code: '2', tid: questionId, uid: pupil })],
    ['an urge', pupil, teacher, () => ({ type: 'urge', title: '快点' })],
    ['an unknown type', pupil, teacher, () => ({ type: 'toString' })],
    ['a call in another’s name', parent, teacher, () => ({ type: 'call', code: 'hangup', userId: pupil })],
    [
      'a call with a second sender',
      parent,
      teacher,
      () => ({ type: 'call', code: 'call', userId: parent, uid: pupil }),
    ],
    ['a call to nobody', pupil, '13900000000', () => ({ type: 'call', code: 'call', userId: pupil })],
    ['a chat notice from a stranger', parent, teacher, () => ({ type: 'chat', questionId })],
    ['a task’s reader who passes for its answerer', parent, pupil, () => ({ type: 'chat', questionId: TASKS.held.id })],
    ['a chat notice to a stranger', pupil, parent, () => ({ type: 'chat', questionId })],
    [
      'a task’s reader who tells somebody else',
      parent,
      PEOPLE.secondPupil.id,
      () => ({ type: 'chat', questionId: TASKS.held.id, byGuest: '1' }),
    ],
    ['a chat notice about nothing', pupil, teacher, () => ({ type: 'chat' })],
    ['a chat notice that brings a foreign order', pupil, teacher, () => ({ type: 'chat', questionId, orderId: '404' })],
    ['a peek at a stranger', teacher, pupil, () => peek(teacher)],
    ['a peek whose picture would go elsewhere', parent, pupil, () => peek(teacher)],
    ['a peek at somebody whom one has bound oneself', pupil, parent, () => peek(pupil)],
    ['an unasked picture', pupil, parent, () => PICTURE],
    ['a stranger’s picture', teacher, parent, () => PICTURE],
  ])('refuses %s', async (_, from, to, message) => {
    const device = connectDevice(to);
    expect((await relay(from, to, message())).code).toBe(500);
    expect(device.texts).toEqual([]);
  });

  it.each(['', 'null', '{"type":"call"'])('refuses the text %j with a reason', async (data) => {
    expect(await call(pupil, RELAY, { to: teacher, data })).toEqual({ code: 500, msg: '不能发送这条消息' });
  });
});

describe('a peek', () => {
  useStillClock();

  it.each([
    { requests: 1, seconds: 59, pictures: 1 },
    { requests: 2, seconds: 0, pictures: 2 },
    { requests: 1, seconds: 60, pictures: 0 },
  ])(
    'asked for $requests times lets $pictures pictures pass after $seconds s',
    async ({ requests, seconds, pictures }) => {
      const [atParent, atPupil] = [connectDevice(parent), connectDevice(pupil)];
      for (let count = 0; count < requests; count++) await relay(parent, pupil, peek(parent));
      pass(seconds * SECOND);
      await relay(parent, pupil, PICTURE);
      for (let count = 0; count < 3; count++) await relay(pupil, parent, PICTURE);
      expect(atParent.texts).toEqual(Array(pictures).fill(JSON.stringify(PICTURE)));
      expect(atPupil.texts).toHaveLength(requests);
    },
  );
});
