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
 * Whether it is between its two parties alone, and this third user not even the parent whom its asker has bound. So is one
 * that she has deleted, or whose asker has closed her account: the app promises her that this clears all her data.
 */
export function isKeptFrom(userId: string, { askerId, isForOne, isDeleted }: Question): boolean {
  return askerId === FORMER_USER || !!isDeleted || (!!isForOne && !hasBound(askerId, userId));
}

/**
 * Who may write in its chat: its parties, and a task's other readers, unless a black list stands between them. Only a
 * running lesson, which costs the two time and money, goes on all the same.
 */
export function mayWrite(userId: string, question: Question): boolean {
  const { askerId, answererId, kinds, isDeleted } = question;
  if (isDeleted) return false;
  if (isParty(question, userId)) return isRunningLesson(question) || !isBlacklisted(askerId, answererId);
  const isBarred = [askerId, answererId].some((party) => isBlacklisted(userId, party));
  return kinds === QUESTION_KINDS.task && mayRead(userId, question) && !isBarred;
}

export function requireReadable(id: string, userId: string): Readonly<Question> {
  const question = requireQuestion(id);
  return mayRead(userId, question) ? question : refuse('无权查看该问题');
}
