/*
 * Checks the limit between its bounds and at both: four times 8000 ms, for one, is cut to 20,000.
 */
import { expect, it } from 'vitest';
import { noteAnswer, openingLimit } from './pace';

it.each([
  [40, 5000],
  [2000, 8000],
  [5000, 20_000],
  [8000, 20_000],
])('after an answer that took %i ms a connection may take %i ms to open', (ms, limit) => {
  noteAnswer(ms);
  expect(openingLimit()).toBe(limit);
});
