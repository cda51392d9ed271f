import type { SolveMessage } from '@/records/push-messages';
import type { Question } from '../data/questions/questions';
import { push } from './publish';

/** Pushes news of a question to a user's devices, except to the login of `exceptToken`. */
export function tell(userId: string, code: SolveMessage['code'], question: Question, exceptToken?: string): void {
  const { id, askerId, channelCode, state } = question;
  push(userId, { type: 'solve', code, tid: id, uid: askerId, channelCode, state }, exceptToken);
}
