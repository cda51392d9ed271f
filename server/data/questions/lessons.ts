import { TIMING, type LessonTime } from '@/records/question';
import { roomName } from '@/records/room-name';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';
import { MINUTE, SECOND, secondsRun } from '../../frame/time';
import { isSeated, watchLiveRooms } from '../live-rooms';
import { sumsOf } from '../money/ledger';
import { abandon, freeze, payerOf } from './billing';
import { changeQuestion, isLesson, isParty, isPurchase, questions, requireQuestion, type Question } from './questions';

/** So long after a minute has begun the server counts it by itself. The asker's report usually comes before. */
const REPORT_TIME = 5 * SECOND;
const ENDED_TEXT = '答疑已结束';
const LEFT_TEXT = '对方离开';
const NO_MONEY_TEXT = '余额不足';

/** The clock of a question that is answered in a room, under the question's id. Moments are in milliseconds. */
interface Clock extends Stored {
  startedAt?: number;
  stoppedAt?: number;
  /** The party who stopped it first. */
  stoppedBy?: string;
  /** Set during a pause: up to when it stands in `pauseSeconds`. */
  pausedAt?: number;
  /** The most that the answerer has reported or the server has counted. */
  pauseSeconds: number;
  /** The last minute that was counted, from 1. A minute that passes without the answerer never is. */
  lastMinute: number;
  unpaidMinutes: number;
}

const clocks = new Kind<Clock>('lessonClock', {
  parties: ['stoppedBy'],
  defaults: { lastMinute: 0, unpaidMinutes: 0 },
  isClosed: ({ stoppedAt }) => !!stoppedAt,
});

// A report that never comes must not make a lesson free.
onDeadline(clocks, nextMinuteAt, ({ id }) => {
  const question = requireQuestion(id);
  countMinute(id);
  while (clockOf(id).unpaidMinutes && sumsOf(payerOf(question)).usable >= question.priceFen) payOneMinute(question);
  // Its asker's app has heard of it by now, and would have ended the lesson.
  if (clockOf(id).unpaidMinutes) finish(question, Date.now());
});

watchLiveRooms(questions, {
  room: 'lesson',
  runsSince: (question) => (question.state === '1' && isLesson(question) ? question.stateTime : undefined),
  end: (question, leftAt) => (neverBegan(question) ? abandon(question.id, '-3') : finish(question, leftAt)),
});

// The room of a video purchase goes by the bare id, and leaves nothing to rate or to pay.
watchLiveRooms(questions, {
  room: 'purchase',
  runsSince: (question) => (question.state === '1' && isPurchase(question) ? question.stateTime : undefined),
  idleTime: MINUTE,
  end: ({ id }) => changeQuestion(id, { state: '4' }),
});

/** The lesson of this id, for one of its parties, or for that side alone. */
export function requireLesson(id: string, userId: string, side?: 'askerId' | 'answererId'): Readonly<Question> {
  const question = requireQuestion(id);
  if (!isParty(question, userId) || (side && question[side] !== userId)) refuse('无权操作该答疑');
  return isLesson(question) ? question : refuse('该问题不是实时答疑');
}

export function startClock({ id, state }: Question): void {
  const { startedAt = Date.now(), stoppedAt } = notePause(id);
  if (state !== '1' || stoppedAt) refuse(ENDED_TEXT);
  clocks.update(id, { startedAt, pausedAt: undefined });
}

/** Begins or ends a pause, which only the answerer can. */
export function pauseClock({ id }: Question, isPaused: boolean, pauseSeconds: number): void {
  const { startedAt, stoppedAt } = clockOf(id);
  if (!startedAt || stoppedAt) return;
  notePause(id, pauseSeconds);
  clocks.update(id, { pausedAt: isPaused ? Date.now() : undefined });
}

/** Pays all minutes that have begun. The report itself says that the answerer is there. */
export function payMinutes(question: Question): void {
  const { id, state, batch } = question;
  const { startedAt, stoppedAt } = clocks.get(id) ?? {};
  if (state !== '1' || !startedAt || stoppedAt || batch !== '1') return;
  notePause(id);
  countMinute(id);
  while (clockOf(id).unpaidMinutes) payOneMinute(question);
}

/** Never refuses, for an app would then leave without its rating. The first stop counts. */
export function stopClock(question: Question, pauseSeconds = 0, { time = Date.now(), userId = '' } = {}): void {
  const { id, state, answererId } = question;
  if (state === '0') return;
  const reported = userId === answererId ? pauseSeconds : 0;
  const { startedAt, stoppedAt = time, stoppedBy = userId, pauseSeconds: paused } = notePause(id, reported, time);
  clocks.update(id, { stoppedAt, stoppedBy, pausedAt: undefined });
  questions.update(id, { duration: secondsRun(startedAt, stoppedAt, paused) });
}

/** The clock as this party is to see it. */
export function lessonTimeOf(question: Question, readerId: string): LessonTime | undefined {
  if (!isLesson(question) || question.state === '0') return undefined;
  const clock = clocks.get(question.id);
  const isStopped = question.state !== '1' || !!clock?.stoppedAt;
  const { startedAt, pausedAt, stoppedBy, pauseSeconds = 0, unpaidMinutes } = clock ?? {};
  const flag = startedAt ? (pausedAt ? TIMING.paused : TIMING.running) : TIMING.notStarted;
  const paused = pauseSeconds + (pausedAt ? (Date.now() - pausedAt) / SECOND : 0);
  const endText = unpaidMinutes ? NO_MONEY_TEXT : stoppedBy === readerId ? undefined : LEFT_TEXT;
  return {
    timingFlag: isStopped ? TIMING.stopped : flag,
    seconds: clock ? runTime(clock) / SECOND : 0,
    pauseSeconds: Math.round(paused),
    ...(isStopped && endText && { endText }),
    ...(isSeated(readerId, roomName('lesson', question.id)) && { isReaderIn: true }),
  };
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
  stopClock(question, 0, { time });
  changeQuestion(question.id, { state: '2', stateTime: time });
}

/**
 * Adds up the pauses until now. What the answerer's app has counted holds if it is more, for its tap may not have come
 * through; but no pause is longer than the lesson.
 */
function notePause(id: string, reported = 0, time = Date.now()): Readonly<Clock> {
  const { startedAt = time, stoppedAt = time, pausedAt, pauseSeconds } = clockOf(id);
  const counted = pauseSeconds + (pausedAt ? Math.max(0, time - pausedAt) / SECOND : 0);
  const possible = Math.min(reported, (stoppedAt - startedAt) / SECOND);
  return clocks.update(id, { pauseSeconds: Math.max(counted, possible), ...(pausedAt && { pausedAt: time }) });
}

/** How long the lesson has run by now. */
function runTime({ startedAt, stoppedAt, pausedAt, pauseSeconds }: Clock): number {
  const end = stoppedAt ?? pausedAt ?? Date.now();
  return startedAt ? Math.max(0, end - startedAt - pauseSeconds * SECOND) : 0;
}

function countMinute(id: string): void {
  const clock = clockOf(id);
  const minute = 1 + Math.floor(runTime(clock) / MINUTE);
  if (minute > clock.lastMinute) clocks.update(id, { lastMinute: minute, unpaidMinutes: clock.unpaidMinutes + 1 });
}

function payOneMinute(question: Question): void {
  freeze(question, payerOf(question), question.priceFen, '计时答疑');
  clocks.update(question.id, { unpaidMinutes: clockOf(question.id).unpaidMinutes - 1 });
}

/** Nothing in a pause, and while the answerer is away. */
function nextMinuteAt({ id, startedAt, stoppedAt, pausedAt, pauseSeconds, lastMinute }: Clock): number | undefined {
  if (!startedAt || stoppedAt || pausedAt) return undefined;
  const { state, batch, answererId } = requireQuestion(id);
  if (state !== '1' || batch !== '1' || !isSeated(answererId, roomName('lesson', id))) return undefined;
  return startedAt + pauseSeconds * SECOND + lastMinute * MINUTE + REPORT_TIME;
}

function clockOf(id: string): Readonly<Clock> {
  return clocks.get(id) ?? clocks.add({ id, pauseSeconds: 0, lastMinute: 0, unpaidMinutes: 0 });
}
