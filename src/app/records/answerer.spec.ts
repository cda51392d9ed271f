import { describe, expect, it } from 'vitest';
import { calcGoodRate, levelName } from './answerer';

describe('calcGoodRate', () => {
  it.each([
    [{ goodjobs: 1, badjobs: 7 }, 13],
    [{ goodjobs: 2 }, 100],
    [{ badjobs: 4 }, 0],
    [{}, NaN],
  ])('%j gives %d', (row, rate) => expect(calcGoodRate(row)).toBe(rate));
});

describe('levelName', () => {
  it.each([
    [2, '中级'],
    ['3', '高级'],
    [null, '初级'],
  ])('%j is %j', (level, name) => expect(levelName(level)).toBe(name));
});
