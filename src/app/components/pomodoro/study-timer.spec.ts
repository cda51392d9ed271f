/*
 * Drives the timer with fake time, since a whole phase lasts minutes. Each reading gathers the
 * shown time, the fill and the number of alarms after some seconds have passed, so one line checks
 * them together.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { StudyTimer } from './study-timer';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function create() {
  const alarm = vi.fn();
  const timer = TestBed.runInInjectionContext(() => new StudyTimer(alarm));
  const after = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    // The percentage is rounded to two places: one second of a five-minute break is 100 / 300,
    // which reads 0.33.
    return [timer.timeLeft(), +timer.fill().percent.toFixed(2), timer.fill().color, alarm.mock.calls.length];
  };
  return { timer, after };
}

it('runs through its alarm into the break, which a stop begins anew', () => {
  const { timer, after } = create();
  timer.toggleTimer();
  expect(after(1500)).toEqual(['0:00', 100, '#99CC00', 0]);
  expect(after(1)).toEqual(['5:00', 100, '#333333', 1]);
  expect(after(1)).toEqual(['4:59', 0.33, '#FF4444', 1]);
  timer.toggleTimer();
  // Stopped, the clock stays at the full break, while the fill keeps the state from before the
  // stop.
  expect(after(600)).toEqual(['5:00', 0.33, '#FF4444', 1]);
  timer.changeLength('Session', 1);
  timer.changeLength('Break!', 1);
  timer.toggleTimer();
  // The session's extra minute was refused during the break, the break's was taken: 360 seconds
  // and the one for "0:00".
  expect(after(361)).toEqual(['25:00', 100, '#333333', 2]);
});

it.each([
  ['Session', -30, false, '1:00'],
  ['Session', 40, false, '1:05:00'],
  ['Break!', 1, false, '25:00'],
  ['Session', 1, true, '25:00'],
] as const)('%s changed by %i, while running: %s, shows %s', (phase, minutes, whileRunning, shown) => {
  const { timer } = create();
  if (whileRunning) timer.toggleTimer();
  timer.changeLength(phase, minutes);
  if (whileRunning) timer.toggleTimer();
  expect(timer.timeLeft()).toBe(shown);
});
