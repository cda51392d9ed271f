import { describe, expect, it } from 'vitest';
import { entriesOf, looselyEqual, stringToJson, toDecimal } from './values';

describe('looselyEqual', () => {
  it.each([
    [7, ' 07 ', true],
    [0, '', true],
    [true, '1', true],
    [null, undefined, true],
    ['7', '07', false],
    [7, '7a', false],
    [7, '0x7', false],
    [7, [7], false],
    [{}, {}, false],
    [null, 0, false],
    [undefined, '', false],
  ])('%j and %j: %j, either way round', (a, b, equal) => {
    expect([looselyEqual(a, b), looselyEqual(b, a)]).toEqual([equal, equal]);
  });
});

it.each([
  [
    { name: '小满', bewrite: null, id: '1' },
    { name: '小满', bewrite: '' },
  ],
  [null, { name: '', bewrite: '' }],
])('a form begins with what %j has of it', (record, entries) => {
  expect(entriesOf(record, { name: '', bewrite: '' })).toEqual(entries);
});

describe('toDecimal', () => {
  it.each([
    [1.005, 1],
    [2.345, 2.35],
    [-0.025, -0.02],
    [-0.001, 0],
    [19.999, 20],
    ['12.346元', 12.35],
    ['免费', 0],
    [null, 0],
  ])('%j gives %j', (value, rounded) => expect(toDecimal(value)).toBe(rounded));
});

describe('stringToJson', () => {
  it.each([
    ['', null],
    ['5', 5],
    ['{"a":[1]}', { a: [1] }],
    ["{'a':1}", null],
    [{ parsed: true }, { parsed: true }],
  ])('%j gives %j', (text, value) => expect(stringToJson<unknown>(text)).toEqual(value));
});
