import type { SolveMessage } from '@/records/push-messages';
import type { Question } from '../data/questions/questions';
import { push, type Logins } from './publish';

/** Pushes news of a question to a user's devices. */
export function tell(userId: string, code: SolveMessage['code'], question: Question, logins?: Logins): void {
  const { id, askerId, channelCode, state } = question;
  push(userId, { type: 'solve', code, tid: id, uid: askerId, channelCode, state }, logins);
}
