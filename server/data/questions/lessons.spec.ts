import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { QUESTION_KINDS } from '@/records/question';
import { DAY, MINUTE, SECOND } from '../../frame/time';
import { acceptedCall, useSockets } from '../../rooms/testing';
import { connectDevice } from '../../push/testing';
import { LABELS } from '../../seeds/catalogue';
import { call, callWithToken, setUsableFen, useSeededServer } from '../../testing';
import { startWatching } from '../../watch';
import { calls } from '../calls';
import { isSeated } from '../live-rooms';
import { startSession } from '../login/sessions';
import { questions, requireQuestion } from './questions';
import { act, apply, ask, cancelTask, chen, evaluate, online, otherPupil, pass, pupil, read, su } from './testing';
import { codesOf, listening, useStillClock, watchPurse } from './testing';

useSeededServer();
useStillClock();
const connect = useSockets();
beforeEach(() => startWatching());

const PER_MINUTE = { batch: '1', answererLevel: 2 };
const MINUTE_FEN = 150;
const IDLE = 30 * MINUTE;

type Step = 'startTiming' | 'updateTiming' | 'stopTiming' | 'complete';
const send = async (userId: string, step: Step, id: string, pauseSeconds: unknown = 0) =>
  (await call(userId, `POST /velko/questions/${step}`, { id, initiator: '1', pauseSeconds })).msg;
const pause = (id: string, isPaused: boolean, pauseSeconds = 0) =>
  call(chen, 'POST /velko/questions/pauseTiming', { id, timingFlag: isPaused ? '-1' : '1', pauseSeconds });
const OK = '操作成功';

async function lesson(body: object = {}, asker: string = pupil): Promise<string> {
  online(chen);
  const id = await ask(body, asker);
  await act(chen, 'grab', id);
  return id;
}

/** Connects a user to a room, and answers the way out. */
async function enter(userId: string, roomId: string, more: object = {}): Promise<() => Promise<void>> {
  const socket = await connect('/', { token: startSession(userId), roomId, ...more });
  const leave = async () => {
    socket.disconnect();
    await vi.waitUntil(() => !isSeated(userId, roomId), { timeout: 10_000, interval: 1 });
  };
  onTestFinished(leave);
  return leave;
}

describe('a lesson by the minute', () => {
  it('pays each minute as it begins, once, and the teacher gets them all after the rating', async () => {
    const [asker, teacher] = [watchPurse(pupil), watchPurse(chen)];
    const id = await lesson(PER_MINUTE);
    const update = () => send(pupil, 'updateTiming', id);
    const minutesHeld = () => asker()[1] / MINUTE_FEN;
    expect([await update(), minutesHeld()]).toEqual([OK, 0]);

    await send(chen, 'startTiming', id);
    await Promise.all(Array.from({ length: 20 }, update));
    pass(54 * SECOND);
    expect([await send(chen, 'startTiming', id), await update(), minutesHeld()]).toEqual([OK, OK, 1]);
    pass(10 * MINUTE);
    expect([await update(), minutesHeld()]).toEqual([OK, 2]);

    await evaluate(pupil, id);
    pass(MINUTE);
    expect([await update(), await send(chen, 'complete', id), await send(chen, 'stopTiming', id)]).toEqual([
      OK,
      OK,
      OK,
    ]);
    expect([asker(), teacher()[0]]).toEqual([[-2 * MINUTE_FEN, 0, 0], 2 * MINUTE_FEN]);
    expect(requireQuestion(id)).toMatchObject({ state: '4', duration: 654 });
  });

  it('pays a minute that is reported late, and the next one too', async () => {
    const asker = watchPurse(pupil);
    const id = await lesson(PER_MINUTE);
    await send(chen, 'startTiming', id);
    for (const seconds of [2, 85, 36]) {
      pass(seconds * SECOND);
      await send(pupil, 'updateTiming', id);
    }
    expect(asker()[1] / MINUTE_FEN).toBe(3);
  });

  it('pays without any report, but neither for a pause nor for the teacher’s absence', async () => {
    const asker = watchPurse(pupil);
    const id = await lesson(PER_MINUTE);
    const leave = await enter(chen, `A${id}`);
    await send(chen, 'startTiming', id);
    const minutesAfter = (...times: number[]) => (times.forEach(pass), asker()[1] / MINUTE_FEN);
    expect([minutesAfter(5 * SECOND), minutesAfter(50 * SECOND), minutesAfter(10 * SECOND)]).toEqual([1, 1, 2]);
    await pause(id, true);
    expect(minutesAfter(MINUTE, MINUTE)).toBe(2);
    await pause(id, false);
    expect([minutesAfter(50 * SECOND), minutesAfter(10 * SECOND)]).toEqual([2, 3]);
    await leave();
    expect(minutesAfter(MINUTE, MINUTE)).toBe(3);
    await enter(chen, `A${id}`);
    expect(minutesAfter(SECOND)).toBe(4);
  });

  it('ends when the money has run out and her app says nothing, and both read why', async () => {
    setUsableFen(otherPupil, 2 * MINUTE_FEN - 1);
    const id = await lesson(PER_MINUTE, otherPupil);
    await enter(chen, `A${id}`);
    await send(chen, 'startTiming', id);
    [5 * SECOND, MINUTE].forEach(pass);
    const records = await Promise.all([otherPupil, chen].map((userId) => read(userId, id)));
    const ended = { state: '2', timing: { timingFlag: '2', endText: '余额不足' } };
    expect(records.map(({ data }) => data)).toMatchObject([ended, ended]);
  });

  it('takes no pause for a minute of the lesson, and only the teacher’s word for one', async () => {
    const asker = watchPurse(pupil);
    const id = await lesson(PER_MINUTE);
    await send(chen, 'startTiming', id);
    const minutesAfter = async (time: number, pauseSeconds: number) => {
      pass(time);
      // Of a pause that did not come through as it began, the teacher's app tells at its end.
      await pause(id, false, pauseSeconds);
      await send(pupil, 'updateTiming', id, 1e9);
      return asker()[1] / MINUTE_FEN;
    };
    expect(await minutesAfter(100 * SECOND, 90)).toBe(1);
    expect(await minutesAfter(5 * MINUTE, 90 + 280)).toBe(1);
    expect(await minutesAfter(40 * SECOND, 90 + 280)).toBe(2);
    expect(await minutesAfter(0, 1e9)).toBe(2);
    expect(await minutesAfter(10 * SECOND, 0)).toBe(2);
    expect(await minutesAfter(MINUTE + 50 * SECOND, 0)).toBe(3);
  });

  it('says that the money has run out, though free tries are left, and gives the minutes back at an abort', async () => {
    setUsableFen(otherPupil, 2 * MINUTE_FEN - 1);
    const asker = watchPurse(otherPupil);
    const id = await lesson(PER_MINUTE, otherPupil);
    await send(chen, 'startTiming', id);
    await send(otherPupil, 'updateTiming', id);
    pass(MINUTE);
    expect([await send(otherPupil, 'updateTiming', id), asker()]).toEqual(['余额不足', [-MINUTE_FEN, MINUTE_FEN, 0]]);
    await cancelTask(chen, id);
    expect([await send(otherPupil, 'updateTiming', id), asker()]).toEqual([OK, [0, 0, 0]]);
  });
});

describe('the clock', () => {
  it('is told to whoever comes back: how long it has run, its pauses, and who has stopped it', async () => {
    const id = await lesson();
    const timingAfter = async (time: number, reader: string = pupil) => (
      pass(time),
      (await read(reader, id)).data.timing
    );
    expect(await timingAfter(0)).toEqual({ timingFlag: '0', seconds: 0, pauseSeconds: 0 });
    const leave = await enter(pupil, `A${id}`);
    await vi.waitUntil(async () => (await timingAfter(0))?.isReaderIn, { timeout: 10_000, interval: 1 });
    await leave();
    await send(chen, 'startTiming', id);
    expect(await timingAfter(70 * SECOND)).toEqual({ timingFlag: '1', seconds: 70, pauseSeconds: 0 });
    await pause(id, true);
    expect(await timingAfter(20 * SECOND)).toEqual({ timingFlag: '-1', seconds: 70, pauseSeconds: 20 });
    await pause(id, false);
    expect(await timingAfter(5 * SECOND)).toEqual({ timingFlag: '1', seconds: 75, pauseSeconds: 20 });
    await send(chen, 'stopTiming', id, 20);
    const stopped = { timingFlag: '2', seconds: 75, pauseSeconds: 20 };
    expect(await timingAfter(MINUTE)).toEqual({ ...stopped, endText: '对方离开' });
    expect(await timingAfter(0, chen)).toEqual(stopped);
  });

  it.each([
    [10, 25, 75],
    [25, 10, 90],
    [-5, 'x', 100],
    ['1e999', 0, 100],
    [0, '1e999', 0],
  ])('runs to the first stop, less no pause of %s that her app reports, but of %s that his does', async (...row) => {
    const [first, second, duration] = row;
    const id = await lesson();
    const asker = watchPurse(pupil);
    await send(chen, 'startTiming', id);
    await send(pupil, 'updateTiming', id);
    pass(100 * SECOND);
    await send(pupil, 'stopTiming', id, first);
    pass(MINUTE);
    await send(chen, 'stopTiming', id, second);
    expect([requireQuestion(id), asker()]).toMatchObject([{ state: '1', duration }, [0, 0, 0]]);
  });

  it('does not start after a stop', async () => {
    const id = await lesson();
    expect([await send(pupil, 'stopTiming', id), await send(chen, 'startTiming', id)]).toEqual([OK, '答疑已结束']);
  });

  it.each([
    ['startTiming', pupil],
    ['updateTiming', chen],
    ['stopTiming', su],
    ['complete', pupil],
  ] as const)('takes no %s from %s', async (step, userId) => {
    expect(await send(userId, step, await lesson())).toBe('无权操作该答疑');
  });

  it('has no part in a task', async () => {
    expect(await send(chen, 'complete', await apply({ answererId: chen }))).toBe('该问题不是实时答疑');
  });
});

describe('when both walk away', () => {
  it('a lesson ends as of the moment the last one left, and waits for its rating', async () => {
    const teacher = watchPurse(chen);
    const id = await lesson();
    const leave = await enter(pupil, `A${id}`);
    await send(chen, 'startTiming', id);
    pass(2 * IDLE);
    pass(20 * SECOND);
    await leave();
    pass(IDLE - SECOND);
    expect(requireQuestion(id).state).toBe('1');
    pass(SECOND);
    expect(requireQuestion(id)).toMatchObject({ state: '2', duration: 3620 });
    await evaluate(pupil, id);
    pass(0);
    expect(teacher()[0]).toBe(200);
  });

  it.each([
    ['nobody came', false, IDLE],
    ['the teacher ended it before the clock ran', true, 7 * DAY],
  ])('the money goes back if %s', async (_, isCompleted, time) => {
    const asker = watchPurse(pupil);
    const id = await lesson();
    if (isCompleted) await send(chen, 'complete', id);
    pass(time - SECOND);
    expect(asker()).toEqual([-200, 200, 0]);
    pass(SECOND);
    expect([requireQuestion(id).state, asker()]).toEqual(['-3', [0, 0, 0]]);
  });

  it('the log of a call is closed with its seconds', async () => {
    const id = await acceptedCall(pupil, chen);
    const leave = await enter(chen, `C${id}`);
    await call(pupil, 'POST /velko/callLog/startTiming', { id });
    pass(90 * SECOND);
    await leave();
    pass(IDLE);
    expect(calls.get(id)).toMatchObject({ state: '2', seconds: 90 });
  });
});

describe('when her question is taken', () => {
  it.each([
    [true, 0, ['3', '']],
    [false, 0, ['33', '3']],
    [true, 5 * SECOND, ['3', '']],
    [false, 30 * SECOND, ['', '3']],
  ])('her other device is called unless the one that asked comes (%s), away for %i ms', async (comes, away, codes) => {
    const [askingLogin, otherLogin] = [startSession(pupil), startSession(pupil)];
    const connectWith = (token: string) => listening(connectDevice(pupil, token));
    let asking = connectWith(askingLogin);
    const other = connectWith(otherLogin);
    online(chen);
    const { data: id } = await callWithToken<{ data: string }>(askingLogin, 'POST /velko/questions/ask', {
      labelCode: LABELS.maths.labelCode,
    });
    if (away) asking.close();
    pass(away);
    await act(chen, 'grab', id);
    if (away && comes) asking = connectWith(askingLogin);
    expect(other.codes()).toBe(away && !comes ? '3' : '');
    if (comes) await enter(pupil, `A${id}`);
    pass(20 * SECOND);
    expect(codesOf([asking, other])).toEqual(codes);
  });
});

describe('one lesson at a time', () => {
  it.each([
    ['sits in its room gets none', {}, ''],
    ['has only its chat open does', { isChat: true }, '61'],
  ])('a seller of a running purchase who %s of the other offers', async (_, more, codes) => {
    const { id } = questions.add({ ...requireQuestion(await lesson()), id: undefined, kinds: QUESTION_KINDS.purchase });
    await enter(chen, id, more);
    const device = online(chen);
    await ask({}, otherPupil);
    expect(device.codes()).toBe(codes);
  });

  it('a teacher in a room gets the next offer on leaving it', async () => {
    const leave = await enter(chen, `A${await lesson()}`);
    const device = online(chen);
    await ask({}, otherPupil);
    expect(device.codes()).toBe('');
    await leave();
    expect(device.codes()).toBe('1');
  });

  it('an asker’s other question rests while she is in a room', async () => {
    const id = await lesson();
    const device = online(su);
    const other = await ask();
    const leave = await enter(pupil, `A${id}`);
    expect([(await act(su, 'grab', other)).code, device.codes()]).toEqual([500, '12']);
    await leave();
    expect([device.codes(), (await act(su, 'grab', other)).code]).toEqual(['121', 200]);
  });

  it('who loses a grab is led on to none of her other questions', async () => {
    const device = online(su);
    await ask();
    await lesson();
    expect(device.codes()).toBe('1132');
  });

  it.each([true, false])('it rests from the grab on, and rings again if she leaves or never comes', async (comes) => {
    const device = online(su);
    const other = await ask();
    const id = await lesson({ cfg: JSON.stringify({ online: chen }) });
    const grabOther = async () => [(await act(su, 'grab', other)).code, device.codes()];
    expect(await grabOther()).toEqual([500, '12']);
    const leave = comes && (await enter(pupil, `A${id}`));
    pass(MINUTE - SECOND);
    expect(await grabOther()).toEqual([500, '12']);
    if (leave) await leave();
    else pass(SECOND);
    expect(await grabOther()).toEqual([200, '1216']);
  });
});
