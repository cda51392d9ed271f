import type { SolveMessage } from '@/records/push-messages';
import type { Question } from '../data/questions/questions';
import { push, type Logins } from './publish';

/** Pushes news of a question to a user's devices. */
export function tell(userId: string, code: SolveMessage['code'], question: Question, logins?: Logins): void {
  const { id, askerId, answererId, channelCode, state } = question;
  const taken = answererId && { answererId };
  push(userId, { type: 'solve', code, tid: id, uid: askerId, ...taken, channelCode, state }, logins);
}

/** Tells the asker in words what has become of her question. News of the dispatch would lead into a live room. */
export function tellAsker({ id, askerId }: Question, title: string): void {
  push(askerId, { type: 'urge', title, questionId: id });
}
