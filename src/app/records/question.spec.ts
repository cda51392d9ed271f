import { describe, expect, it } from 'vitest';
import {
  TIMING,
  endedUncounted,
  getAllMoney,
  getModeName,
  getQuestionStateName,
  isLive,
  isRunningLesson,
} from './question';

describe('getQuestionStateName', () => {
  it.each([
    ['1', '答疑中'],
    ['5', ''],
    [1, ''],
    ['constructor', ''],
    [undefined, ''],
  ])('%j is %j', (state, name) => expect(getQuestionStateName({ state })).toBe(name));
});

it.each([
  ['0', true],
  ['-2', true],
  ['-3', true],
  ['1', false],
  ['-1', false],
] as const)('kinds %s are live, and lead back into their room while they run: %s', (kinds, isAnsweredLive) => {
  const isRunning = (['0', '1', '2', '4'] as const).map((state) => isRunningLesson({ kinds, state }));
  expect([isLive({ kinds }), isRunning]).toEqual([isAnsweredLive, [false, isAnsweredLive, false, false]]);
});

it.each([
  ['whose clock never ran', { timingFlag: TIMING.stopped, seconds: 0 }, 0, true],
  ['whose clock may still start', { timingFlag: TIMING.notStarted, seconds: 0 }, 0, false],
  ['that was stopped as its clock started', { timingFlag: TIMING.stopped, seconds: 0.9 }, 0, true],
  ['whose clock has run', { timingFlag: TIMING.stopped, seconds: 1 }, 0, false],
  ['that is older than its clock', { timingFlag: TIMING.stopped, seconds: 0 }, 95, false],
  ['of a server that tells nothing of the clock', undefined, 0, false],
])('a lesson %s has ended uncounted: %o, %i s: %s', (_, time, duration, expected) => {
  expect(endedUncounted({ duration, timing: time && { ...time, pauseSeconds: 0 } })).toBe(expected);
});

describe('getModeName', () => {
  it.each([
    ['0', '计件结算'],
    ['1', '套餐结算'],
    ['3', '计时结算'],
    [undefined, '套餐结算'],
  ])('%j is %j', (mode, name) => expect(getModeName({ mode })).toBe(name));
});

describe('getAllMoney', () => {
  it.each([
    [{}, 0],
    [{ batch: '0', money: '30', reward: 5 }, 35],
    [{ batch: '0', money: 0.1, reward: 0.2 }, 0.3],
    [{ batch: '1', money: 30, reward: 0.125 }, 0.13],
  ])('%j is worth %d', (row, sum) => expect(getAllMoney(row)).toBe(sum));
});
