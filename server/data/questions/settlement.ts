import { jsonObject } from '@/basics/values';
import { SOLVE_CODE } from '@/records/push-messages';
import type { EvaluateDesc } from '@/records/question';
import { onDeadline } from '../../frame/deadlines';
import { refuse } from '../../frame/operation';
import { settings } from '../../frame/settings';
import { SECOND } from '../../frame/time';
import { tell } from '../../push/solve-news';
import { countRating } from '../identities';
import { changeQuestion, isLesson, questions, requireQuestion, type Question } from './questions';
import { abandon, payOut } from './billing';
import { haveMet } from './lesson-clock';
import { neverBegan, stopClock } from './lessons';

type Rating = Required<Pick<Question, 'answererStars' | 'answererDesc'>>;

onDeadline(questions, settlementTime, (question) =>
  question.state === '2' && neverBegan(question) ? endUnpaid(question) : settle(question),
);

/** A room asks for the rating before its answerer reports the end, so a lesson is rated while it still runs. */
export function evaluate(id: string, userId: string, rating: Rating): void {
  const question = requireQuestion(id);
  const { askerId, state } = question;
  if (askerId !== userId) refuse('只能评价自己的提问');
  if (state === '3' || state === '4') refuse('该问题已评价或已结算');
  if (state !== '2' && (state !== '1' || !isLesson(question))) refuse('该问题现在不能评价');
  // Of a lesson in which she met nobody there is nothing to rate, and nothing to pay.
  if (state === '1' && !haveMet(id)) refuse('该问题现在不能评价');
  if (state === '1') stopClock(question);
  if (neverBegan(question) && !isSolved(rating)) return endUnpaid(question);
  changeQuestion(id, { ...rating, state: '3' });
  countRating(question.answererId, question.labelCode, rating.answererStars);
}

/** The only way in which a question is paid for. */
export function settle(question: Question): void {
  payOut(question);
  tell(question.answererId, SOLVE_CODE.closed, changeQuestion(question.id, { state: '4' }));
}

/** Ends a lesson that has come to nothing: all the money goes back. */
function endUnpaid({ id, answererId }: Question): void {
  tell(answererId, SOLVE_CODE.closed, abandon(id, '-3'));
}

function isSolved({ answererDesc }: Rating): boolean {
  return jsonObject<Partial<EvaluateDesc>>(answererDesc, {}).solved !== false;
}

function settlementTime({ state, stateTime }: Question): number | undefined {
  if (state === '3') return stateTime;
  return state === '2' ? stateTime + settings.ratingSeconds * SECOND : undefined;
}
