import { expect, it } from 'vitest';
import { MISSED_TEXT, type QuestionKinds, type QuestionState } from '@/records/question';
import { answerStatus, offersOf, type Role } from './question-offers';

const createTime = '2026-03-01 10:00:00';

it.each<[Role, QuestionKinds, QuestionState, number, string]>([
  ['asker', '1', '0', 29, 'cancel reward'],
  ['asker', '1', '0', 31, 'cancel reward nudge'],
  ['asker', '0', '0', 1, 'cancel'],
  ['asker', '1', '1', 31, ''],
  ['asker', '1', '2', 31, 'evaluate replay'],
  ['asker', '0', '2', 31, 'rejoin evaluate'],
  ['asker', '0', '4', 31, ''],
  ['asker', '1', '-2', 31, ''],
  ['answerer', '-1', '1', 31, 'record giveBack'],
  ['answerer', '1', '2', 31, 'record replay'],
  ['answerer', '0', '1', 31, 'rejoin giveBack'],
  ['answerer', '1', '3', 31, 'replay'],
  ['asker', '-2', '0', 1, 'cancel'],
  ['answerer', '-2', '1', 31, 'rejoin giveBack'],
  ['answerer', '-3', '1', 31, 'rejoin giveBack'],
  ['asker', '-3', '4', 31, ''],
  ['reader', '1', '0', 31, ''],
  ['reader', '0', '1', 31, ''],
  ['reader', '1', '4', 31, 'replay'],
])('the %s of kinds %s in state %s, after %i minutes: %s', (role, kinds, state, minutes, expected) => {
  const offers = offersOf({ kinds, state, createTime }, role, new Date(2026, 2, 1, 10, minutes).getTime());
  const offered = Object.entries(offers).flatMap(([name, isOffered]) => (isOffered ? name : []));
  expect(offered.join(' ')).toBe(expected);
});

it.each<[QuestionKinds, QuestionState, string]>([
  ['0', '-2', MISSED_TEXT],
  ['0', '-3', '答疑已中止，未产生费用'],
  ['1', '-2', '哎呀，您取消了派单吗?'],
])('a question of kinds %s that has an answerer says in state %s "%s"', (kinds, state, expected) => {
  expect(answerStatus({ kinds, state, answererId: 'he', createTime })).toBe(expected);
});
