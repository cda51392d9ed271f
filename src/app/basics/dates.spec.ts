import { afterEach, describe, expect, it, vi } from 'vitest';
import { dateFormat, formatSeconds, toDate } from './dates';

describe('toDate', () => {
  afterEach(() => vi.unstubAllEnvs());

  it.each([
    ['2025-03-09 13:05:09', '2025-03-09T05:05:09.000Z'],
    ['2025-03-09', '2025-03-08T16:00:00.000Z'],
    ['2025-03-09T13:05:09Z', '2025-03-09T13:05:09.000Z'],
  ])('reads %s in Shanghai as %s', (text, moment) => {
    vi.stubEnv('TZ', 'Asia/Shanghai');
    expect(toDate(text).toISOString()).toBe(moment);
  });
});

describe('dateFormat', () => {
  it.each([
    [13, undefined, '2025-03-09'],
    [13, 'YYYY年MM月DD日 HH:mm:ss', '2025年03月09日 13:05:08'],
    [13, 'yy/M/d h:m:s.fff', '25/3/9 1:5:8.7'],
    [12, 'hh', '12'],
    [0, 'hh', '00'],
  ])('at hour %i writes %s as %s', (hour, pattern, text) => {
    expect(dateFormat(new Date(2025, 2, 9, hour, 5, 8, 7), pattern)).toBe(text);
  });
});

describe('formatSeconds', () => {
  it.each([
    [0, ''],
    [null, ''],
    ['soon', ''],
    [0.5, '0秒'],
    [60.5, '60秒'],
    ['61', '1分1秒'],
    [3600, '60分0秒'],
    [3660, '1小时1分0秒'],
    [86400, '24小时0秒'],
    [-75, '1分15秒'],
  ])('%j reads %j', (seconds, text) => expect(formatSeconds(seconds)).toBe(text));
});
