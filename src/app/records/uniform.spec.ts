/*
 * Feeds `uniform` whole answers and compares the results: numbers in id fields become texts,
 * counts and sums stay numbers, and nulls give way to undefined or, under `rows`, to an empty
 * list.
 */
import { expect, it } from 'vitest';
import { uniform } from './uniform';

// `toStrictEqual` tells a field that is undefined from one that is absent, so the expected rows
// spell out `orderAttr: undefined`. `memId: 0` must become '0', not count as missing.
it.each<[string, object | null, object | null]>([
  ['the id of what was made', { code: 200, data: 12 }, { code: 200, data: '12' }],
  ['a flat record', { code: 200, userId: 13800000001 }, { code: 200, userId: '13800000001' }],
  [
    'a page of rows, but not its counts and sums',
    { total: 1, rows: [{ id: 7, memId: 0, labelCode: 3, money: 2, level: 1, exp: 90, paid: 1 }] },
    { total: 1, rows: [{ id: '7', memId: '0', labelCode: '3', money: 2, level: 1, exp: 90, paid: 1 }] },
  ],
  [
    'rows within a row',
    { data: { id: 7, skuList: [{ skuId: 5, num: 2, price: 9.5 }], orderAttr: null } },
    { data: { id: '7', skuList: [{ skuId: '5', num: 2, price: 9.5 }], orderAttr: undefined } },
  ],
  [
    'null as a missing value, and texts as they are',
    { data: [{ id: 'C12', channelCode: null, content: '{"id":null}', hasId: true }] },
    { data: [{ id: 'C12', channelCode: undefined, content: '{"id":null}', hasId: true }] },
  ],
  ['a page without rows', { total: 0, rows: null }, { total: 0, rows: [] }],
  ['no answer', null, null],
])('answers %s', (_, sent, read) => expect(uniform(sent)).toStrictEqual(read));
