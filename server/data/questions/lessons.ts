import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';
import { SECOND, secondsRun } from '../../frame/time';
import { watchLiveRooms } from '../live-rooms';
import { abandon, freeze, payerOf } from './billing';
import { changeQuestion, isLesson, isParty, isPurchase, questions, requireQuestion, type Question } from './questions';

/** An update after less of the lesson than this is for the paid minute again: after a reload, or sent twice. */
const SHORTEST_MINUTE = 55 * SECOND;
const ENDED_TEXT = '答疑已结束';

/** The clock of a question that is answered in a room, under the question's id. Moments are in milliseconds. */
interface Clock extends Stored {
  startedAt?: number;
  stoppedAt?: number;
  /** When the last minute was paid, and the pauses that the asker had reported by then. */
  paidAt?: number;
  pauseWhenPaid?: number;
  /** The most that either side has reported. */
  pauseSeconds: number;
}

const clocks = new Kind<Clock>('lessonClock');

watchLiveRooms(questions, {
  prefix: 'A',
  runsSince: (question) => (question.state === '1' && isLesson(question) ? question.stateTime : undefined),
  end: (question, leftAt) => (neverBegan(question) ? abandon(question.id, '-3') : finish(question, leftAt)),
});

// The room of a video purchase goes by the bare id, and leaves nothing to rate or to pay.
watchLiveRooms(questions, {
  prefix: '',
  runsSince: (question) => (question.state === '1' && isPurchase(question) ? question.stateTime : undefined),
  end: ({ id }) => changeQuestion(id, { state: '4' }),
});

/** The lesson of this id, for one of its parties, or for that side alone. */
export function requireLesson(id: string, userId: string, side?: 'askerId' | 'answererId'): Readonly<Question> {
  const question = requireQuestion(id);
  if (!isParty(question, userId) || (side && question[side] !== userId)) refuse('无权操作该答疑');
  return isLesson(question) ? question : refuse('该问题不是实时答疑');
}

export function startClock({ id, state }: Question): void {
  const { startedAt = Date.now(), stoppedAt } = clockOf(id);
  if (state !== '1' || stoppedAt) refuse(ENDED_TEXT);
  clocks.update(id, { startedAt });
}

/** Pays the minute that begins, and never one that has passed, so that a teacher's absence costs nothing. */
export function payMinute(question: Question, pauseSeconds: number): void {
  const { id, state, batch, priceFen } = question;
  const { startedAt, stoppedAt, paidAt = 0, pauseWhenPaid = 0 } = clocks.get(id) ?? {};
  if (state !== '1' || !startedAt || stoppedAt) return;
  notePause(id, pauseSeconds);
  const pausedSince = Math.max(0, pauseSeconds - pauseWhenPaid) * SECOND;
  if (batch !== '1' || Date.now() - paidAt - pausedSince < SHORTEST_MINUTE) return;
  freeze(question, payerOf(question), priceFen, '计时答疑');
  clocks.update(id, { paidAt: Date.now(), pauseWhenPaid: pauseSeconds });
}

/** Never refuses, for an app would then leave without its rating. The first stop counts. */
export function stopClock({ id, state }: Question, pauseSeconds = 0, time = Date.now()): void {
  if (state === '0') return;
  const { startedAt, stoppedAt = time, pauseSeconds: paused } = notePause(id, pauseSeconds);
  clocks.update(id, { stoppedAt });
  questions.update(id, { duration: secondsRun(startedAt, stoppedAt, paused) });
}

/** The answerer's word that the lesson is over. It usually comes after the rating. */
export function completeLesson(question: Question): void {
  if (question.state === '1') finish(question, Date.now());
  else if (Number(question.state) < 1) refuse(ENDED_TEXT);
}

/** Whether it is a lesson whose clock never ran. Only its asker's rating says that it took place. */
export function neverBegan(question: Question): boolean {
  return isLesson(question) && !clocks.get(question.id)?.startedAt;
}

function finish(question: Question, time: number): void {
  stopClock(question, 0, time);
  changeQuestion(question.id, { state: '2', stateTime: time });
}

function notePause(id: string, pauseSeconds: number): Readonly<Clock> {
  return clocks.update(id, { pauseSeconds: Math.max(clockOf(id).pauseSeconds, pauseSeconds) });
}

function clockOf(id: string): Readonly<Clock> {
  return clocks.get(id) ?? clocks.add({ id, pauseSeconds: 0 });
}
