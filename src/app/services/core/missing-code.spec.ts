/*
 * Checks what puts up the offer to reload and what takes it back, with an import whose outcome
 * `isLineDown` decides.
 */
import { beforeEach, expect, it } from 'vitest';
import { fetchCode, forgetMissingCode, isCodeMissing, noteFailure } from './missing-code';

let isLineDown = true;
const answer = async () => {
  if (isLineDown) throw new TypeError('Failed to fetch dynamically imported module: https://app/chunk.js');
};
/**
 * Parts are told apart by the text of the function, so `fetchOther` has to be written differently.
 */
const fetchPage = () => fetchCode(() => answer()).catch(noteFailure);
const fetchOther = () => fetchCode(async () => undefined);

beforeEach(() => {
  isLineDown = true;
  forgetMissingCode();
});

it('takes the offer to reload back once the missing part has come, and not for another', async () => {
  await fetchPage();
  await fetchPage();
  await fetchOther();
  expect(isCodeMissing()).toBe(true);
  isLineDown = false;
  await fetchPage();
  expect(isCodeMissing()).toBe(false);
});

it('keeps the offer for a part that nobody asks for again', async () => {
  // Never passed through `fetchCode`, so it is noted under its own message, which no later fetch
  // matches.
  noteFailure(new Error('NG0750: Loading dependencies for `@defer` block failed'));
  isLineDown = false;
  await fetchPage();
  expect(isCodeMissing()).toBe(true);
});
