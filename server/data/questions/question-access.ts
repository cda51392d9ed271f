import { QUESTION_KINDS } from '@/records/question';
import { refuse } from '../../frame/operation';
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

/** Whether it is between its two parties alone, and this third user not even the parent whom its asker has bound. */
export function isKeptFrom(userId: string, question: Question): boolean {
  return !!question.isForOne && !hasBound(question.askerId, userId);
}

/** Who may write in its chat: its parties, and a task's other readers unless a black list stands between them. */
export function mayWrite(userId: string, question: Question): boolean {
  if (isParty(question, userId)) return true;
  const isBarred = [question.askerId, question.answererId].some((party) => isBlacklisted(userId, party));
  return question.kinds === QUESTION_KINDS.task && mayRead(userId, question) && !isBarred;
}

export function requireReadable(id: string, userId: string): Readonly<Question> {
  const question = requireQuestion(id);
  return mayRead(userId, question) ? question : refuse('无权查看该问题');
}
