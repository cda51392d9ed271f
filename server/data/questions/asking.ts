import { SOLVE_CODE } from '@/records/push-messages';
import { CHANGED_PRICE_TEXT, MISSED_TEXT, QUESTION_KINDS, isLive, wasMissed } from '@/records/question';
import { refuse } from '../../frame/operation';
import type { Fresh } from '../../frame/store';
import { timeText } from '../../frame/time';
import { tell, tellAsker } from '../../push/solve-news';
import { withdrawOffers } from './dispatch';
import { askedGoods, decidedBy } from '../goods/asked';
import { placeOf, requireLabel } from '../labels';
import { changeQuestion, isLesson, questions, requireQuestion, type Question } from './questions';
import { abandon, charge, paysHerself, termsOf } from './billing';
import { holdLabel } from './held-labels';
import { haveMet } from './lesson-clock';

/** What an asker decides about a new question. */
export type Draft = Pick<Question, 'askerId' | 'kinds' | 'labelCode'> &
  Partial<Pick<Question, 'batch' | 'channelCode' | 'answererLevel' | 'answererId' | 'cfg' | 'cityCode'>> &
  Partial<Pick<Question, 'title' | 'content' | 'imgUrl' | 'voiceUrl' | 'videoUrl'>> & {
    /** The price that the asker has seen, if her app says so. */
    agreedFen?: number;
  };

/** A question as it starts, with its terms. One that has its answerer already needs no search. */
export function newQuestion(draft: Omit<Draft, 'agreedFen'>): Fresh<Question> {
  const texts = { title: '', content: '', imgUrl: '', voiceUrl: '', videoUrl: '', cityCode: '', cfg: '{}' };
  const sent = { ...texts, batch: '0' as const, channelCode: '', answererLevel: 1, answererId: '', ...draft };
  const goods = askedGoods(sent);
  const asked = { ...sent, ...(goods && decidedBy(goods, sent)) };
  return {
    ...asked,
    ...placeOf(asked.labelCode),
    ...termsOf(asked, goods),
    ...(!goods && requireLabel(asked.labelCode).isCharity && { charityFlag: '1' }),
    state: asked.answererId ? '1' : '0',
    ...(asked.answererId && asked.kinds === QUESTION_KINDS.task && { isForOne: true }),
    stateTime: Date.now(),
    updateTime: timeText(),
    rewardFen: 0,
    duration: 0,
    askerFlag: '1',
    answererFlag: '1',
  };
}

/** Stores a new question and takes what it costs, unless that is more than its asker has seen. */
export function addQuestion({ agreedFen = Infinity, ...draft }: Draft): Readonly<Question> {
  const question = questions.add(newQuestion(draft));
  if (paysHerself(question) && question.priceFen > agreedFen) refuse(CHANGED_PRICE_TEXT);
  charge(question);
  holdLabel(question);
  return question;
}

/** The asker takes back a question that nobody has taken. Another device may still be counting down for it. */
export function cancel(id: string, userId: string, token?: string): void {
  const { askerId, state } = requireQuestion(id);
  if (askerId !== userId) refuse('只能取消自己的提问');
  if (state !== '0') refuse('问题已不在派单中，不能取消');
  const cancelled = abandon(id, '-2');
  withdrawOffers(cancelled);
  if (isLive(cancelled)) tell(askerId, SOLVE_CODE.cancelled, cancelled, { except: token });
}

/** The asker clears away a question that nobody answers. One that still waits for one is cancelled first. */
export function deleteQuestion(id: string, userId: string): void {
  const question = requireQuestion(id);
  const { askerId, answererId, state } = question;
  if (askerId !== userId) refuse('只能删除自己的提问');
  if (answererId && !wasMissed(question)) refuse('问题已有答主承接，不能删除');
  if (state === '0') cancel(id, userId);
  questions.update(id, { isDeleted: true });
}

/** Ends a question that its answerer lets go of, or whose two missed each other. Only a task can wait for another. */
export function giveUp(question: Question): void {
  const { id, askerId, kinds, state } = question;
  if (state !== '1') refuse('问题已不在答疑中，不能撤消');
  if (kinds === QUESTION_KINDS.task)
    return tellAsker(
      changeQuestion(id, { state: '0', answererId: '', isForOne: undefined }),
      '答主撤消了接单，您的任务重新等待接单',
    );
  const ended = abandon(id, isLesson(question) && !haveMet(id) ? '-2' : '-3');
  // This push takes its receiver out of whatever room is open.
  if (isLive(ended)) tell(askerId, SOLVE_CODE.cancelled, ended);
  if (wasMissed(ended)) tellAsker(ended, MISSED_TEXT);
}
