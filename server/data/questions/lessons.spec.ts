import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { QUESTION_KINDS } from '@/records/question';
import { DAY, MINUTE, SECOND } from '../../frame/time';
import { acceptedCall, useSockets } from '../../rooms/testing';
import { connectDevice } from '../../push/testing';
import { LABELS } from '../../seeds/catalogue';
import { call, callWithToken, useSeededServer } from '../../testing';
import { startWatching } from '../../watch';
import { calls } from '../calls';
import { answererOf } from '../identities';
import { isSeated } from '../room-seats';
import { startSession } from '../login/sessions';
import { questions, requireQuestion } from './questions';
import { OK, act, apply, ask, chen, evaluate, lesson, online, otherPupil, pass, pause, pupil, read } from './testing';
import { codesOf, listening, meetIn, send, su, useRooms, useStillClock, watchPurse } from './testing';

useSeededServer();
useStillClock();
const connect = useSockets();
const roomOf = useRooms();
beforeEach(() => startWatching());

const IDLE = 30 * MINUTE;

const badMarksOf = (userId: string) => answererOf(userId, LABELS.maths.labelCode)!.badjobs;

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

describe('the clock', () => {
  it('is told to whoever comes back: how long it has run, its pauses, and who has stopped it', async () => {
    const id = await lesson();
    const timingAfter = async (time: number, reader: string = pupil) => (
      pass(time),
      (await read(reader, id)).data.timing
    );
    const fill = roomOf(id);
    fill('he');
    expect(await timingAfter(0)).toEqual({ timingFlag: '0', seconds: 0, pauseSeconds: 0, apart: 'still' });
    fill('phone he');
    await send(chen, 'startTiming', id);
    const running = { timingFlag: '1', seconds: 70, pauseSeconds: 0, isReaderIn: true };
    expect(await timingAfter(70 * SECOND)).toEqual(running);
    await pause(id, true);
    expect(await timingAfter(20 * SECOND)).toEqual({ ...running, timingFlag: '-1', pauseSeconds: 20 });
    await pause(id, false);
    fill('he');
    expect(await timingAfter(5 * SECOND)).toEqual({ timingFlag: '1', seconds: 75, pauseSeconds: 20 });
    expect(await timingAfter(MINUTE)).toEqual({ timingFlag: '1', seconds: 70, pauseSeconds: 85, apart: 'again' });
    fill('phone he');
    expect(await timingAfter(5 * SECOND)).toEqual({ ...running, seconds: 75, pauseSeconds: 85 });
    fill();
    await send(chen, 'stopTiming', id, 20);
    const stopped = { timingFlag: '2', seconds: 75, pauseSeconds: 85 };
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
    const fill = roomOf(id);
    fill('phone he');
    await send(chen, 'startTiming', id);
    await send(pupil, 'updateTiming', id);
    pass(100 * SECOND);
    fill();
    await send(pupil, 'stopTiming', id, first);
    pass(MINUTE);
    await send(chen, 'stopTiming', id, second);
    expect([requireQuestion(id), asker()]).toMatchObject([{ state: '1', duration }, [0, 0, 0]]);
  });

  it('does not start after a stop', async () => {
    const id = await lesson();
    meetIn(id);
    expect([await send(pupil, 'stopTiming', id), await send(chen, 'startTiming', id)]).toEqual([OK, '答疑已结束']);
  });

  it.each([
    ['startTiming', pupil],
    ['pauseTiming', pupil],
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
    const fill = roomOf(id);
    fill('phone he');
    await send(chen, 'startTiming', id);
    pass(IDLE);
    fill('phone');
    pass(2 * IDLE);
    fill();
    pass(IDLE - SECOND);
    expect(requireQuestion(id).state).toBe('1');
    pass(SECOND);
    expect(requireQuestion(id)).toMatchObject({ state: '2', duration: IDLE / SECOND });
    await evaluate(pupil, id);
    pass(0);
    expect(teacher()[0]).toBe(200);
  });

  it.each([
    ['he went before its start', false],
    ['she went before its start, and he waited', true],
  ])('the money goes back unless she rates it, if the clock never ran: %s', async (_, isStarted) => {
    const asker = watchPurse(pupil);
    const id = await lesson();
    meetIn(id);
    if (isStarted) await send(chen, 'startTiming', id);
    pass(MINUTE);
    await send(chen, 'complete', id);
    pass(7 * DAY - SECOND);
    expect(asker()).toEqual([-200, 200, 0]);
    pass(SECOND);
    expect([requireQuestion(id).state, asker()]).toEqual(['-3', [0, 0, 0]]);
  });

  it.each([
    ['nothing before its clock runs, if it has solved nothing', 0, false, 0, '-3'],
    ['nothing if he starts the clock only as it ends', SECOND - 1, false, 0, '-3'],
    ['its price before its clock runs, if it was solved', 0, true, 1, '4'],
    ['its price once a second was counted', SECOND, false, 1, '4'],
  ])('a lesson costs %s, rated at once or later', async (_, time, solved, count, state) => {
    for (const isLater of [false, true]) {
      const [asker, teacher, badMarks] = [watchPurse(pupil), online(chen), badMarksOf(chen)];
      const id = await lesson();
      const fill = roomOf(id);
      fill('phone he');
      if (time) await send(chen, 'startTiming', id);
      pass(time);
      await send(pupil, 'stopTiming', id);
      expect((await read(chen, id)).data.timing?.endText).toBe('对方已结束答疑，继续讲解不会计费');
      if (isLater) await send(chen, 'complete', id);
      await evaluate(pupil, id, { stars: 2, evaluateDesc: JSON.stringify({ solved }) });
      await send(chen, 'complete', id);
      fill();
      pass(0);
      expect([asker(), badMarksOf(chen) - badMarks]).toEqual([[count && -200, 0, 0], count]);
      expect([requireQuestion(id).state, teacher.codes().at(-1)]).toEqual([state, '5']);
    }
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
    await ask();
    expect([(await act(su, 'grab', other)).code, device.codes()]).toEqual([500, '12']);
    await leave();
    expect([device.codes(), (await act(su, 'grab', other)).code]).toEqual(['1211', 200]);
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
