import { TIMING, type LessonTime } from '@/records/question';
import { roomName } from '@/records/room-name';
import { Kind, type Stored } from '../../frame/store';
import { SECOND } from '../../frame/time';
import { isSeated } from '../room-seats';
import type { Question } from './questions';

/** Who comes back within this time had a broken line: it counts as if both had stayed. A longer one is an absence. */
const LONGEST_BREAK = 30 * SECOND;

/**
 * The clock of a question that is answered in a room, under the question's id. It runs while both are there, so that
 * what it shows is what is paid. Moments and `runTime` are in milliseconds.
 */
export interface Clock extends Stored {
  startedAt?: number;
  stoppedAt?: number;
  /** The party who stopped it first. */
  stoppedBy?: string;
  isPaused?: boolean;
  /** When the two were last noted in the room together, if they ever were. */
  metAt?: number;
  /** How long it had run by then. */
  runTime: number;
  /** The last minute that was counted, from 1. */
  lastMinute: number;
  unpaidMinutes: number;
}

export const clocks = new Kind<Clock>('lessonClock', {
  parties: ['stoppedBy'],
  defaults: { runTime: 0, lastMinute: 0, unpaidMinutes: 0 },
  isClosed: ({ stoppedAt }) => !!stoppedAt,
});

/** The lessons whose two are in the room now. */
const together = new Set<string>();

export function clockOf(id: string): Readonly<Clock> {
  return clocks.get(id) ?? clocks.add({ id, runTime: 0, lastMinute: 0, unpaidMinutes: 0 });
}

export function areTogether(id: string): boolean {
  return together.has(id);
}

export function haveMet(id: string): boolean {
  return !!clocks.get(id)?.metAt;
}

/** Acts on a party who has come or gone. */
export function followParties({ id, askerId, answererId }: Question): void {
  const areBoth = [askerId, answererId].every((userId) => isSeated(userId, roomName('lesson', id)));
  if (areBoth === together.has(id)) return;
  if (areBoth) {
    if (isApart(clockOf(id))) clocks.update(id, { metAt: Date.now() });
    together.add(id);
    noteTime(id);
  } else {
    noteTime(id);
    together.delete(id);
  }
}

/** Writes down how long the clock has run, which no crash can take back then. Only while both are there does it grow. */
export function noteTime(id: string): Readonly<Clock> {
  const clock = clockOf(id);
  return together.has(id) ? clocks.update(id, { runTime: runTimeOf(clock), metAt: Date.now() }) : clock;
}

/**
 * Takes the answerer's word for how long the lesson has stood still, for his tap may not have come through; but no pause
 * is longer than the lesson.
 */
export function notePauses(id: string, seconds: number): void {
  const { startedAt, stoppedAt = Date.now(), runTime } = noteTime(id);
  if (!startedAt) return;
  const longest = Math.max(0, stoppedAt - startedAt - seconds * SECOND);
  if (longest < runTime) clocks.update(id, { runTime: longest });
}

/** The clock as both parties are to see it. */
export function timeOn(id: string, isOver: boolean): Omit<LessonTime, 'endText' | 'isReaderIn'> {
  const clock = clocks.get(id);
  const { startedAt, stoppedAt, isPaused, metAt } = clock ?? {};
  const isStopped = isOver || !!stoppedAt;
  const flag = startedAt ? (isPaused ? TIMING.paused : TIMING.running) : TIMING.notStarted;
  const runTime = clock ? runTimeOf(clock) : 0;
  const stoodTime = startedAt ? (stoppedAt ?? Date.now()) - startedAt - runTime : 0;
  return {
    timingFlag: isStopped ? TIMING.stopped : flag,
    seconds: runTime / SECOND,
    pauseSeconds: Math.round(Math.max(0, stoodTime) / SECOND),
    ...(!isStopped && (!clock || isApart(clock)) && { apart: metAt ? ('again' as const) : ('still' as const) }),
  };
}

function runTimeOf(clock: Clock): number {
  const { startedAt, stoppedAt, isPaused, metAt = 0, runTime } = clock;
  if (!startedAt || stoppedAt || isPaused || isApart(clock)) return runTime;
  return runTime + Math.max(0, Date.now() - Math.max(startedAt, metAt));
}

function isApart({ id, metAt = 0 }: Clock): boolean {
  return !together.has(id) && metAt + LONGEST_BREAK < Date.now();
}
