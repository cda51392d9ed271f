import type { QuestionState } from '@/records/question';
import { refuse } from '../../frame/operation';
import { atomic } from '../../frame/store';
import { enrol, follow } from '../identities';
import { users } from '../users';
import { isPurchase, ownQuestions, questions, type Question } from './questions';

/** What each party still has to do something about, and why its label can't go. */
const UNFINISHED: Record<'askerId' | 'answererId', { states: QuestionState[]; text: string }> = {
  askerId: { states: ['0', '1', '2'], text: '该标签下还有未结束的提问' },
  answererId: { states: ['1'], text: '该标签下还有未完成的答疑' },
};

/** Gives both parties the question's label: their lists go by those that they hold, and a goods may have another. */
export function holdLabel(question: Question): void {
  const { askerId, answererId, labelCode } = question;
  if (isPurchase(question)) return;
  if (users.get(askerId)) follow(askerId, labelCode);
  if (users.get(answererId)) enrol(answererId, labelCode);
}

/** Refuses to take a label from a user who would lose sight of something unfinished. */
export function requireFinished(party: keyof typeof UNFINISHED, userId: string, labelCode: string): void {
  const { states, text } = UNFINISHED[party];
  const isUnfinished = (question: Question) =>
    question[party] === userId && question.labelCode === labelCode && states.includes(question.state);
  if (ownQuestions(userId).some((question) => isUnfinished(question) && !isPurchase(question))) refuse(text);
}

/** Gives out the labels of what runs in an older data folder. */
export function holdOpenLabels(): void {
  atomic(() => questions.open().forEach(holdLabel));
}
