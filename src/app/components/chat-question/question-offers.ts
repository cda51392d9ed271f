import { toDate } from '@/basics/dates';
import { MISSED_TEXT, isLive, wasMissed, type QuestionInfo } from '@/records/question';

export type Role = 'asker' | 'answerer' | 'reader';
type Question = Pick<QuestionInfo, 'state' | 'kinds' | 'createTime'>;

const NUDGE_AFTER_MS = 30 * 60_000;

export function roleIn(question: QuestionInfo | undefined, userId: string | null): Role {
  if (!question || !userId) return 'reader';
  if (question.askerId === userId) return 'asker';
  return question.answererId === userId ? 'answerer' : 'reader';
}

export function isAnswered({ state }: Question): boolean {
  return ['2', '3', '4'].includes(state);
}

/** What somebody in this role can do with a question whose chat was opened at `openedAt`. */
export function offersOf(question: Question, role: Role, openedAt: number) {
  const { state } = question;
  const isRecorded = !isLive(question);
  const isInHand = state === '1' || state === '2';
  const cancel = role === 'asker' && state === '0';
  return {
    cancel,
    reward: cancel && isRecorded,
    nudge: cancel && openedAt - toDate(question.createTime).getTime() > NUDGE_AFTER_MS,
    record: role === 'answerer' && isRecorded && isInHand,
    rejoin: role !== 'reader' && !isRecorded && isInHand,
    evaluate: role === 'asker' && state === '2',
    giveBack: role === 'answerer' && state === '1',
    replay: isRecorded && isAnswered(question),
  };
}

/** The bold line of the answer's card. */
export function answerStatus(question: Question & Pick<QuestionInfo, 'answererId'>): string {
  if (wasMissed(question)) return MISSED_TEXT;
  if (question.state === '-3') return '答疑已中止，未产生费用';
  if (question.state === '1') return '正在答疑,请稍候...';
  if (!isAnswered(question)) return '哎呀，您取消了派单吗?';
  return isLive(question) ? '答疑完毕,如有疑问，请留言...' : '答疑完毕,点击查看...';
}
