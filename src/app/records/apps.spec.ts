import { describe, expect, it } from 'vitest';
import { isWhiteList } from './apps';

const MINE = [{ packageName: 'com.school.reader' }, {}];

describe('isWhiteList', () => {
  it.each([
    ['com.school.mathgame', ['game'], true],
    ['com.school.mathgame', ['school'], false],
    ['com.school.mathgame', ['Game', ' game'], false],
    ['com.school.mathgame', ['chess', ''], true],
    ['mathgame', ['math'], true],
    ['com.school.reader', [], true],
    ['com.school.reader', null, false],
    [undefined, [''], false],
  ])('%j with the entries %j: %j', (packageName, entries, isShown) => {
    expect(isWhiteList(entries, MINE, { packageName })).toBe(isShown);
  });
});
