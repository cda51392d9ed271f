import { afterEach, beforeEach, vi } from 'vitest';
import type { Data } from '@/records/api-response';
import type { SolveMessage } from '@/records/push-messages';
import type { QuestionInfo } from '@/records/question';
import { roomName } from '@/records/room-name';
import { meetDeadlines } from '../../frame/deadlines';
import { connectDevice } from '../../push/testing';
import { LABELS } from '../../seeds/catalogue';
import { PEOPLE } from '../../seeds/people';
import { PAST_QUESTIONS } from '../../seeds/question-table';
import { call } from '../../testing';
import { ofUser, sumsOf } from '../money/ledger';
import { leaveSeat, takeSeat } from '../room-seats';
import { rosterEntries } from '../rosters';
import { walletOf } from '../money/wallets';
import { requireQuestion } from './questions';

export const [pupil, poor, otherPupil] = [PEOPLE.pupil.id, PEOPLE.pupilWithoutMoney.id, PEOPLE.secondPupil.id];
export const [chen, su, he] = [PEOPLE.teacher.id, PEOPLE.secondTeacher.id, PEOPLE.thirdTeacher.id];
export const uncertified = PEOPLE.blankTeacher.id;

export const REPLY = { duration: 11, voiceUrl: 'https://files.test/a.m4a', imgUrl: null, content: '{"cmdList":[]}' };

/** Stops the clock for the tests of a file, so that only `pass` moves it. */
export function useStillClock(): void {
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
  afterEach(() => void vi.useRealTimers());
}

export function pass(time: number): void {
  vi.setSystemTime(Date.now() + time);
  meetDeadlines();
}

export const post = (userId: string, body: object = {}) =>
  call<Data<string>>(userId, 'POST /velko/questions/ask', { labelCode: LABELS.maths.labelCode, ...body });
export const postTask = (userId: string, body: object = {}) =>
  call<Data<string>>(userId, 'POST /velko/questionsQueue/apply', { labelCode: LABELS.maths.labelCode, ...body });
export const ask = async (body: object = {}, userId: string = pupil) => (await post(userId, body)).data;
export const apply = async (body: object = {}, userId: string = pupil) => (await postTask(userId, body)).data;

export const read = (userId: string, id: string) => call<Data<QuestionInfo>>(userId, `GET /velko/questions/${id}`);
export const act = (userId: string, action: 'grab' | 'reject' | 'cancel', id: string) =>
  call(userId, `POST /velko/questions/${action}`, { id });
export const queue = (userId: string, action: 'grab' | 'joinQueue', id: string) =>
  call(userId, `POST /velko/questionsQueue/${action}`, { id });
export const cancelTask = (userId: string, questionId: string) =>
  call(userId, 'POST /velko/questionsQueue/cancel', { questionId });
export const reward = (userId: string, id: string, yuan: unknown) =>
  call(userId, 'POST /velko/questionsQueue/reward', { id, reward: yuan });
export const complete = (userId: string, questionId: string, body: object = {}) =>
  call(userId, 'POST /velko/questionsQueue/complete', { questionId, ...REPLY, ...body });
export const evaluate = (userId: string, questionId: string, body: object = {}) =>
  call(userId, 'POST /velko/questions/evaluate', { questionId, stars: 5, evaluateDesc: '{"solved":true}', ...body });

type Step = 'startTiming' | 'pauseTiming' | 'updateTiming' | 'stopTiming' | 'complete';
/** What a lesson's parties tell of its clock. Answers the server's words. */
export const send = async (userId: string, step: Step, id: string, pauseSeconds: unknown = 0) =>
  (await call(userId, `POST /velko/questions/${step}`, { id, initiator: '1', pauseSeconds })).msg;
export const pause = (id: string, isPaused: boolean, pauseSeconds = 0) =>
  call(chen, 'POST /velko/questions/pauseTiming', { id, timingFlag: isPaused ? '-1' : '1', pauseSeconds });
export const OK = '操作成功';

/** A question that the first teacher has taken. */
export async function lesson(body: object = {}, asker: string = pupil): Promise<string> {
  online(chen);
  const id = await ask(body, asker);
  await act(chen, 'grab', id);
  return id;
}

/** Says who is in a lesson's room: "phone tablet he" are two devices of its asker and its answerer. */
type Fill = (there?: string) => void;

function emptyRoom(id: string): Fill {
  const { askerId, answererId } = requireQuestion(id);
  const seats = new Map<string, object>();
  return (there = '') => {
    const names = there.split(' ').filter(Boolean);
    // A device that takes over comes before the other goes.
    for (const name of names.filter((name) => !seats.has(name))) {
      seats.set(name, {});
      takeSeat(seats.get(name)!, { userId: name === 'he' ? answererId : askerId, roomId: roomName('lesson', id) });
    }
    for (const [name, seat] of seats) if (!names.includes(name) && seats.delete(name)) leaveSeat(seat);
  };
}

/** Answers the way to fill the rooms of lessons. After each test of the file they are empty again. */
export function useRooms(): (id: string) => Fill {
  const fills: Fill[] = [];
  afterEach(() => fills.splice(0).forEach((fill) => fill()));
  return (id) => fills[fills.push(emptyRoom(id)) - 1];
}

/** Has the two of a lesson meet, without which it isn't paid. */
export function meetIn(id: string): void {
  const fill = emptyRoom(id);
  fill('phone he');
  fill();
}

/** Ends the one seeded question for which the second teacher is still to be paid. */
export async function settleSeededAnswer(): Promise<void> {
  await evaluate(pupil, PAST_QUESTIONS.toBeRated.id);
  meetDeadlines();
}

export const bar = (userId: string, partnerId: string) => rosterEntries.add({ userId, partnerId, list: 'black' });

/** Answers a reading of how a user's usable fen, frozen fen and free tries have changed since. */
export function watchPurse(userId: string): () => number[] {
  const purse = () => [sumsOf(ofUser(userId)).usable, sumsOf(ofUser(userId)).frozen, walletOf(userId).freeTries];
  const before = purse();
  return () => purse().map((now, index) => now - before[index]);
}

/** An online user. `codes` are those of all pushes so far, as one text; "!" stands for words that are only shown. */
export function online(userId: string) {
  return listening(connectDevice(userId));
}

export function listening({ texts, close }: ReturnType<typeof connectDevice>) {
  const messages = () => texts.map((text): SolveMessage => JSON.parse(text));
  return { close, messages, codes: () => messages().reduce((codes, { code = '!' }) => codes + code, '') };
}

export const codesOf = (devices: { codes: () => string }[]) => devices.map((device) => device.codes());
