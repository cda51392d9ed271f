import { expect, it } from 'vitest';
import { withTextIds } from './text-ids';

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
    { data: { id: '7', skuList: [{ skuId: '5', num: 2, price: 9.5 }], orderAttr: null } },
  ],
  [
    'texts and missing values as they are',
    { data: [{ id: 'C12', answererId: null, content: '{"id":7}', hasId: true }] },
    { data: [{ id: 'C12', answererId: null, content: '{"id":7}', hasId: true }] },
  ],
  ['no answer', null, null],
])('answers %s', (_, sent, read) => expect(withTextIds(sent)).toEqual(read));
