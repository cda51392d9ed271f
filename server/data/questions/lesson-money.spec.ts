import { beforeEach, describe, expect, it } from 'vitest';
import { MISSED_TEXT } from '@/records/question';
import { DAY, MINUTE, SECOND } from '../../frame/time';
import { useSockets } from '../../rooms/testing';
import { setUsableFen, useSeededServer } from '../../testing';
import { startWatching } from '../../watch';
import { startSession } from '../login/sessions';
import { requireQuestion } from './questions';
import { OK, cancelTask, chen, evaluate, lesson, online, otherPupil, pass, pause, pupil, read, send } from './testing';
import { useRooms, useStillClock, watchPurse } from './testing';

useSeededServer();
useStillClock();
const connect = useSockets();
const roomOf = useRooms();
beforeEach(() => startWatching());

const PER_MINUTE = { batch: '1', answererLevel: 2 };
const MINUTE_FEN = 150;
const IDLE = 30 * MINUTE;

/** Reads "phone he 50": who is in the room, and for how many seconds. */
function stretchOf(text: string): { there: string; seconds: number } {
  const words = text.split(' ');
  return { seconds: Number(words.pop()), there: words.join(' ') };
}

describe('a lesson by the minute', () => {
  it.each([
    ['nothing before it begins', 'phone he 0', 0],
    ['each minute that begins with both', 'phone he 115', 2],
    ['also the one that has only just begun', 'phone he 121', 3],
    ['nothing if she never comes', 'he 130', 0],
    ['nothing if he is never there', 'phone 130', 0],
    ['nothing if each is there alone', 'he 65, phone 65', 0],
    ['nothing more once she is back on her home screen', 'phone he 50, he 130', 1],
    ['nothing more once his tablet is dead', 'phone he 50, phone 130', 1],
    ['from the moment when the second one comes', 'he 50, phone he 55', 1],
    ['through a short break of her line', 'phone he 50, he 25, phone he 5', 2],
    ['through a short break of both lines', 'phone he 50, 20, phone 5, phone he 5', 2],
    ['the rest of a minute after an absence', 'phone he 50, he 35, phone he 5', 1],
    ['also who drops out at each full minute', 'phone he 55, he 35, phone he 55, he 35, phone he 55', 3],
    ['while her tablet takes over', 'phone he 50, phone tablet he 5, tablet he 10', 2],
  ])('pays %s, whatever her app reports', async (_, course, minutes) => {
    const stretches = course.split(', ').map(stretchOf);
    for (const isReported of [false, true]) {
      const asker = watchPurse(pupil);
      const id = await lesson(PER_MINUTE);
      const fill = roomOf(id);
      fill(stretches[0].there);
      await send(chen, 'startTiming', id);
      for (const { there, seconds } of stretches) {
        fill(there);
        for (let left = seconds; left > 0; left -= 5) {
          pass(Math.min(left, 5) * SECOND);
          if (isReported) expect(await send(pupil, 'updateTiming', id)).toBe(OK);
        }
      }
      fill();
      expect(asker()[1] / MINUTE_FEN).toBe(minutes);
      await cancelTask(chen, id);
    }
  });

  it('pays each minute once, and the teacher gets them all after the rating', async () => {
    const [asker, teacher] = [watchPurse(pupil), watchPurse(chen)];
    const id = await lesson(PER_MINUTE);
    const fill = roomOf(id);
    fill('phone he');
    const update = () => send(pupil, 'updateTiming', id);
    const minutesHeld = () => asker()[1] / MINUTE_FEN;
    expect([await update(), minutesHeld()]).toEqual([OK, 0]);

    await send(chen, 'startTiming', id);
    await Promise.all(Array.from({ length: 20 }, update));
    pass(54 * SECOND);
    expect([await send(chen, 'startTiming', id), await update(), minutesHeld()]).toEqual([OK, OK, 1]);
    pass(MINUTE);
    expect([await update(), minutesHeld()]).toEqual([OK, 2]);

    await evaluate(pupil, id);
    pass(MINUTE);
    const late = [await update(), await send(chen, 'complete', id), await send(chen, 'stopTiming', id)];
    fill();
    expect([late, asker(), teacher()[0]]).toEqual([[OK, OK, OK], [-2 * MINUTE_FEN, 0, 0], 2 * MINUTE_FEN]);
    expect(requireQuestion(id)).toMatchObject({ state: '4', duration: 114 });
  });

  it('pays for no pause', async () => {
    const asker = watchPurse(pupil);
    const id = await lesson(PER_MINUTE);
    roomOf(id)('phone he');
    await send(chen, 'startTiming', id);
    const minutesAfter = (...times: number[]) => (times.forEach(pass), asker()[1] / MINUTE_FEN);
    expect([minutesAfter(5 * SECOND), minutesAfter(50 * SECOND), minutesAfter(10 * SECOND)]).toEqual([1, 1, 2]);
    await pause(id, true);
    expect(minutesAfter(MINUTE, MINUTE)).toBe(2);
    await pause(id, false);
    expect([minutesAfter(50 * SECOND), minutesAfter(10 * SECOND)]).toEqual([2, 3]);
  });

  it('ends when the money has run out and her app says nothing, and both read why', async () => {
    setUsableFen(otherPupil, 2 * MINUTE_FEN - 1);
    const id = await lesson(PER_MINUTE, otherPupil);
    const fill = roomOf(id);
    fill('phone he');
    await send(chen, 'startTiming', id);
    [5 * SECOND, MINUTE].forEach(pass);
    fill();
    const records = await Promise.all([otherPupil, chen].map((userId) => read(userId, id)));
    const ended = { state: '2', timing: { timingFlag: '2', endText: '余额不足' } };
    expect(records.map(({ data }) => data)).toMatchObject([ended, ended]);
  });

  it('takes no pause for a part of the lesson, and only the teacher’s word for one', async () => {
    const asker = watchPurse(pupil);
    const id = await lesson(PER_MINUTE);
    roomOf(id)('phone he');
    await send(chen, 'startTiming', id);
    const minutesAfter = async (seconds: number, pauseSeconds: number) => {
      pass(seconds * SECOND);
      // Of a pause that did not come through as it began, the teacher's app tells at its end.
      await pause(id, false, pauseSeconds);
      await send(pupil, 'updateTiming', id, 1e9);
      return asker()[1] / MINUTE_FEN;
    };
    expect(await minutesAfter(50, 0)).toBe(1);
    expect(await minutesAfter(14, 14)).toBe(1);
    expect(await minutesAfter(11, 14)).toBe(2);
    expect(await minutesAfter(0, 1e9)).toBe(2);
    expect(await minutesAfter(115, 0)).toBe(2);
    expect(await minutesAfter(6, 0)).toBe(3);
  });

  it('says that the money has run out, though free tries are left, and gives the minutes back at an abort', async () => {
    setUsableFen(otherPupil, 2 * MINUTE_FEN - 1);
    const asker = watchPurse(otherPupil);
    const id = await lesson(PER_MINUTE, otherPupil);
    const fill = roomOf(id);
    fill('phone he');
    await send(chen, 'startTiming', id);
    await send(otherPupil, 'updateTiming', id);
    pass(MINUTE);
    expect([await send(otherPupil, 'updateTiming', id), asker()]).toEqual(['余额不足', [-MINUTE_FEN, MINUTE_FEN, 0]]);
    await cancelTask(chen, id);
    fill();
    expect([await send(otherPupil, 'updateTiming', id), asker()]).toEqual([OK, [0, 0, 0]]);
  });
});

describe.each([
  ['by the question', {}],
  ['by the minute', PER_MINUTE],
])('a lesson %s in which the two never met costs nothing', (_, body) => {
  it.each<[string, string, (id: string) => unknown]>([
    ['if nobody comes', '', () => pass(IDLE)],
    ['if he waits and goes', 'he', (id) => send(chen, 'stopTiming', id).then(() => send(chen, 'complete', id))],
    ['if he waits, and his tablet dies', 'he', () => pass(IDLE)],
    ['if she waits and goes', 'phone', (id) => send(pupil, 'stopTiming', id).then(() => evaluate(pupil, id))],
    ['if she rates it unseen', 'he', (id) => evaluate(pupil, id).then(() => send(chen, 'complete', id))],
    ['if only her chat was open', 'he chat', (id) => send(chen, 'complete', id)],
  ])('%s', async (_, there, end) => {
    const asker = watchPurse(pupil);
    const device = online(pupil);
    const id = await lesson(body);
    const fill = roomOf(id);
    if (there.includes('chat')) await connect('/', { token: startSession(pupil), roomId: `A${id}`, isChat: true });
    fill(there.replace('chat', ''));
    await send(chen, 'startTiming', id);
    pass(5 * MINUTE);
    fill();
    await end(id);
    const news = [
      { code: '2', tid: id },
      { type: 'urge', questionId: id, title: MISSED_TEXT },
    ];
    expect([requireQuestion(id).state, device.messages().slice(-2)]).toMatchObject(['-2', news]);
    pass(30 * DAY);
    expect(asker()).toEqual([0, 0, 0]);
  });
});
