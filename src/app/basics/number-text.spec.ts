import { expect, it } from 'vitest';
import { numberOf } from './number-text';

it.each<[string, number | null]>([
  ['', null],
  [' ', null],
  ['0', 0],
  [' 12.50 ', 12.5],
  ['.5', 0.5],
  ['５', 5],
  ['2。5', 2.5],
  ...['5元', '1,000', '1.2.3', '.', '-5', '1e3', '0x10', 'Infinity'].map((text): [string, number] => [text, NaN]),
])('"%s" in a number field says %s', (text, number) => expect(numberOf(text)).toBe(number));
