import type { DispatchOptions, QuestionInfo } from '@/records/question';
import { refuse } from '../frame/operation';
import { Kind } from '../frame/store';
import { timeText } from '../frame/time';
import { faceOf } from './users';

type Joined = 'askerName' | 'askerAvatar' | 'answererName' | 'answererAvatar';

/** A question as it is stored: without the faces of its parties, and with its sums in fen. */
export interface Question extends Omit<QuestionInfo, Joined | 'money' | 'reward'> {
  /** For the question, or for each minute. */
  priceFen: number;
  rewardFen: number;
}

/** Questions and orders both name rooms by their bare id, so they share one sequence. */
export const questions = new Kind<Question>('question', {
  parties: ['askerId', 'answererId'],
  nestedParties: (question, swap) => {
    const online = namedAnswerers(question).map(swap).join();
    return online ? { cfg: JSON.stringify({ ...JSON.parse(question.cfg), online }) } : {};
  },
  sequence: 'order',
});

export function requireQuestion(id: string): Readonly<Question> {
  return questions.get(id) ?? refuse('问题不存在');
}

export function changeQuestion(id: string, changes: Partial<Omit<Question, 'id'>>): Readonly<Question> {
  return questions.update(id, { ...changes, updateTime: timeText() });
}

/** Whether the user asked the question or answers it. */
export function isParty({ askerId, answererId }: Question, userId: string): boolean {
  return !!userId && [askerId, answererId].includes(userId);
}

/** The users whom the asker picked to get the question, if any. */
export function namedAnswerers({ cfg }: Question): string[] {
  return (JSON.parse(cfg) as DispatchOptions).online?.split(',') ?? [];
}

export function questionInfo({ priceFen, rewardFen, ...question }: Question): QuestionInfo {
  const asker = faceOf(question.askerId);
  const answerer = question.answererId ? faceOf(question.answererId) : { name: '', avatar: '' };
  return {
    ...question,
    askerName: asker.name,
    askerAvatar: asker.avatar,
    answererName: answerer.name,
    answererAvatar: answerer.avatar,
    money: priceFen / 100,
    reward: rewardFen / 100,
  };
}
