import { describe, expect, it } from 'vitest';
import { getFileSuffix, getQueryVariable, getUuid, isMobileNumber, nextSearch, plainMobile } from './texts';

describe('texts', () => {
  it.each([
    ['/goods?bywho=8KQ2&id=1', '8KQ2'],
    ['id=1&bywho=%E6%9E%97', '林'],
    ['/?bywho=100%', '100%'],
    ['/?bywho', undefined],
    ['/?notbywho=1&ByWho=2', null],
  ])('"bywho" of %s is %j', (query, value) => expect(getQueryVariable(query, 'bywho')).toBe(value));

  it.each([
    ['Photo.JPG', '.jpg'],
    ['archive.tar.gz', '.gz'],
    ['README', '.readme'],
  ])('%s ends in %s', (name, suffix) => expect(getFileSuffix(name)).toBe(suffix));

  it.each([
    ['13900000000', true],
    [19900000000, true],
    ['14400000000', true],
    ['14200000000', false],
    ['15400000000', false],
    ['19400000000', false],
    ['1390000000', false],
    ['13900000000\n', false],
    ['+8613900000000', false],
    [undefined, false],
  ])('%j is a mobile number: %j', (value, valid) => expect(isMobileNumber(value)).toBe(valid));

  it.each([
    '138 0000 7701',
    '138-0000-7701\n',
    '+86 13800007701',
    '0086(138)00007701',
    '\u202a8613800007701\u202c',
    '１３８００００７７０１',
  ])('finds the mobile number in %j', (typed) => expect(plainMobile(typed)).toBe('13800007701'));

  it.each([
    ['题', '', undefined],
    ['题目', '', '题目'],
    ['题', '题目', undefined],
    ['题', 'ti', ''],
    ['𠮷', 'ji', ''],
    ['', '题目', ''],
  ])('%j in a field that has searched for %j leads to %j', (typed, last, next) =>
    expect(nextSearch(typed, last)).toBe(next),
  );

  it('draws names from the first characters of the alphabet only', () => {
    expect(getUuid(200, 3)).toMatch(/^[012]{200}$/);
    expect(getUuid(200)).toMatch(/^[0-9A-Za-z]{200}$/);
  });
});
