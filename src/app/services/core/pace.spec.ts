import { expect, it } from 'vitest';
import { noteAnswer, openingLimit } from './pace';

it('gives a connection long to open until the server has answered quickly, and over a slow line', () => {
  const limits = [undefined, 40, 2000, 5000, 8000].map((ms) => (ms && noteAnswer(ms), openingLimit()));
  expect(limits).toEqual([20_000, 5000, 8000, 20_000, 20_000]);
});
