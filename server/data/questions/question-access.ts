import { QUESTION_KINDS, isRunningLesson } from '@/records/question';
import { refuse } from '../../frame/operation';
import { FORMER_USER } from '../../frame/store';
import { hasBound } from '../bindings';
import { isInsider, isShutOut } from '../channels/members';
import { isParty, requireQuestion, type Question } from './questions';
import { isBlacklisted } from '../rosters';

/** The one rule of who reads a question, its chat and its explanation. */
export function mayRead(userId: string, question: Question): boolean {
  const { kinds, channelCode } = question;
  if (isParty(question, userId)) return true;
  if (isKeptFrom(userId, question)) return false;
  if (kinds === QUESTION_KINDS.task) return !isShutOut(userId, channelCode);
  return kinds === QUESTION_KINDS.live && isInsider(userId, channelCode);
}

/**
 * Whether a question is kept from this third user. One that its asker has deleted is kept from everybody. One that is for
 * one answerer, or has lost a party's account, is still read by the parent whom its asker has bound.
 */
export function isKeptFrom(userId: string, question: Question): boolean {
  const { askerId, isForOne, isDeleted } = question;
  return !!isDeleted || ((!!isForOne || isParty(question, FORMER_USER)) && !hasBound(askerId, userId));
}

/**
 * Who may write in its chat: its parties and a task's other readers, unless a black list stands between them and either
 * party. Only a running lesson, which costs its two time and money, goes on all the same.
 */
export function mayWrite(userId: string, question: Question): boolean {
  const { askerId, answererId, kinds, isDeleted } = question;
  const takesPart = isParty(question, userId) || (kinds === QUESTION_KINDS.task && mayRead(userId, question));
  const isBarred = [askerId, answererId].some((party) => isBlacklisted(userId, party));
  return takesPart && !isDeleted && (isRunningLesson(question) || !isBarred);
}

export function requireReadable(id: string, userId: string): Readonly<Question> {
  const question = requireQuestion(id);
  return mayRead(userId, question) ? question : refuse('无权查看该问题');
}
