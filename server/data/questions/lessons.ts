import {
  MISSED_TEXT,
  NO_MONEY_TEXT,
  STOPPED_BY_ASKER_TEXT,
  TIMING,
  wasMissed,
  type LessonTime,
} from '@/records/question';
import { roomName } from '@/records/room-name';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { MINUTE, SECOND } from '../../frame/time';
import { isSeated, watchLiveRooms } from '../room-seats';
import { sumsOf } from '../money/ledger';
import { giveUp } from './asking';
import { freeze, payerOf } from './billing';
import { areTogether, clockOf, clocks, followParties, haveMet, notePauses, noteTime, timeOn } from './lesson-clock';
import type { Clock } from './lesson-clock';
import { changeQuestion, isLesson, isParty, isPurchase, questions, requireQuestion, type Question } from './questions';

/**
 * So long after a minute has begun the server counts it by itself, if nobody leaves before. The asker's report usually
 * comes first, so that her app hears of it when her money has run out.
 */
const REPORT_TIME = 5 * SECOND;
/** How often a running clock is written down. A crash takes back no more. */
const NOTE_TIME = 15 * SECOND;
const ENDED_TEXT = '答疑已结束';
const LEFT_TEXT = '对方离开';

// Whatever the apps report, the minutes that both are there for are paid, and no others.
onDeadline(clocks, nextNoteAt, ({ id }) => {
  const question = requireQuestion(id);
  noteTime(id);
  payMinutesBegun(question, REPORT_TIME);
  // Its asker's app has heard of it by now, and would have ended the lesson.
  if (clockOf(id).unpaidMinutes) finish(question, Date.now());
});

watchLiveRooms(questions, {
  room: 'lesson',
  runsSince: (question) => (question.state === '1' && isLesson(question) ? question.stateTime : undefined),
  moved: (question) => {
    followParties(question);
    if (question.state === '1') payMinutesBegun(question);
  },
  end: (question, leftAt) => (neverBegan(question) ? giveUp(question) : finish(question, leftAt)),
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
  const { startedAt = Date.now(), stoppedAt } = noteTime(id);
  if (state !== '1' || stoppedAt) refuse(ENDED_TEXT);
  clocks.update(id, { startedAt, isPaused: undefined });
}

/** Begins or ends a pause, which only the answerer can. */
export function pauseClock({ id }: Question, isPaused: boolean, pauseSeconds: number): void {
  const { startedAt, stoppedAt } = clockOf(id);
  if (!startedAt || stoppedAt) return;
  notePauses(id, pauseSeconds);
  clocks.update(id, { isPaused });
}

/** Pays all minutes that have begun, or refuses if the money has run out. */
export function payMinutes(question: Question): void {
  if (question.state !== '1') return;
  noteTime(question.id);
  payMinutesBegun(question);
  if (clockOf(question.id).unpaidMinutes) payOneMinute(question);
}

/** A party's word that the lesson is over, or the answerer's late one of its pauses. The first stop counts. */
export function stopLesson(question: Question, userId: string, pauseSeconds: number): void {
  const { id, state, answererId } = question;
  if (state === '1' && !haveMet(id)) return giveUp(question);
  // Never refused, for an app would then leave without its rating.
  if (state !== '0') stopClock(question, { userId, pauseSeconds: userId === answererId ? pauseSeconds : 0 });
}

/** The clock as this party is to see it. */
export function lessonTimeOf(question: Question, readerId: string): LessonTime | undefined {
  const { id, state, answererId } = question;
  if (!isLesson(question) || state === '0') return undefined;
  const { stoppedBy, unpaidMinutes } = clocks.get(id) ?? {};
  const time = timeOn(id, state !== '1');
  const otherText = state === '1' && readerId === answererId ? STOPPED_BY_ASKER_TEXT : LEFT_TEXT;
  const stopText = unpaidMinutes ? NO_MONEY_TEXT : stoppedBy === readerId ? undefined : otherText;
  const endText = wasMissed(question) ? MISSED_TEXT : stopText;
  return {
    ...time,
    ...(time.timingFlag === TIMING.stopped && endText && { endText }),
    ...(isSeated(readerId, roomName('lesson', id)) && { isReaderIn: true }),
  };
}

/** The answerer's word that the lesson is over. It usually comes after the rating. */
export function completeLesson(question: Question): void {
  if (question.state === '1') finish(question, Date.now());
  else if (Number(question.state) < 1) refuse(ENDED_TEXT);
}

/** Whether it is a lesson of less than a second. It is paid only if its asker says that it has solved her question. */
export function neverBegan(question: Question): boolean {
  return isLesson(question) && !question.duration && (clocks.get(question.id)?.runTime ?? 0) < SECOND;
}

/** Whoever has waited alone may go, and nothing is paid for that. */
function finish(question: Question, time: number): void {
  if (!haveMet(question.id)) return giveUp(question);
  stopClock(question, { time });
  changeQuestion(question.id, { state: '2', stateTime: time });
}

export function stopClock(question: Question, { time = Date.now(), userId = '', pauseSeconds = 0 } = {}): void {
  const { id, state } = question;
  notePauses(id, pauseSeconds);
  if (state === '1') payMinutesBegun(question);
  const { stoppedAt = time, stoppedBy = userId } = clockOf(id);
  const { runTime } = clocks.update(id, { stoppedAt, stoppedBy, isPaused: undefined });
  questions.update(id, { duration: Math.floor(runTime / SECOND) });
}

/** Counts the minutes that have begun at least this long ago, and pays them as long as there is money. */
function payMinutesBegun(question: Question, age = 0): void {
  const { id, batch } = question;
  const { stoppedAt, runTime, lastMinute, unpaidMinutes } = clockOf(id);
  if (!runTime || stoppedAt || batch !== '1') return;
  const minute = 1 + Math.floor((runTime - age) / MINUTE);
  if (minute > lastMinute)
    clocks.update(id, { lastMinute: minute, unpaidMinutes: unpaidMinutes + minute - lastMinute });
  while (clockOf(id).unpaidMinutes && sumsOf(payerOf(question)).usable >= question.priceFen) payOneMinute(question);
}

function payOneMinute(question: Question): void {
  freeze(question, payerOf(question), question.priceFen, '计时答疑');
  clocks.update(question.id, { unpaidMinutes: clockOf(question.id).unpaidMinutes - 1 });
}

/** Nothing in a pause, and while one of both is away. */
function nextNoteAt({ id, startedAt, stoppedAt, isPaused, metAt = 0, runTime, lastMinute }: Clock): number | undefined {
  if (!startedAt || stoppedAt || isPaused || !areTogether(id)) return undefined;
  const { state, batch } = requireQuestion(id);
  if (state !== '1') return undefined;
  const nextMinuteAt = batch === '1' ? metAt - runTime + lastMinute * MINUTE + REPORT_TIME : Infinity;
  return Math.min(metAt + NOTE_TIME, nextMinuteAt);
}
