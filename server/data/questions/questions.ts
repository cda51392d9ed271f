import {
  QUESTION_KINDS,
  isLive,
  wasMissed,
  type DispatchOptions,
  type QuestionInfo,
  type QuestionQueueItem,
} from '@/records/question';
import { refuse } from '../../frame/operation';
import { Kind } from '../../frame/store';
import { timeText } from '../../frame/time';
import { faceOf } from '../users';

type Joined = 'askerName' | 'askerAvatar' | 'answererName' | 'answererAvatar';

/** What a question costs and who bears it. It is fixed when the question is asked. */
export interface Terms extends Pick<QuestionInfo, 'memId'> {
  /** For the question, or for each minute. */
  priceFen: number;
  /** What the marketplace pays the answerer in the asker's place. */
  subsidyFen: number;
  isFreeTry: boolean;
  /** Whether its channel's balance pays in the asker's place. */
  isChannelPaid?: boolean;
  /** Whether its price is the fixed price of its goods, which it buys when it is paid. */
  isFixedPrice?: boolean;
}

/** A question as it is stored: without the faces of its parties, and with its sums in fen. */
export interface Question
  extends
    Omit<QuestionInfo, Joined | 'money' | 'reward'>,
    Terms,
    Pick<QuestionQueueItem, 'askerFlag' | 'answererFlag'> {
  rewardFen: number;
  /** When it came into its state, in milliseconds. Its deadlines count from here. */
  stateTime: number;
  /** Its asker has deleted it. No list shows it, but its bookings and late offers still name it. */
  isDeleted?: true;
  /** Somebody has written in its chat. */
  isDiscussed?: true;
  /** It was given to its answerer alone, who still has it. */
  isForOne?: true;
}

/** Questions and orders both name rooms by their bare id, so they share one sequence. */
export const questions = new Kind<Question>('question', {
  parties: ['askerId', 'answererId'],
  nestedParties: (question, swap) => {
    const online = namedAnswerers(question).map(swap).join();
    return online ? { cfg: JSON.stringify({ ...JSON.parse(question.cfg), online }) } : {};
  },
  sequence: 'order',
  defaults: { subsidyFen: 0, isFreeTry: false, askerFlag: '1', answererFlag: '1', stateTime: 0 },
  isClosed: ({ state }) => state === '4' || Number(state) < 0,
});

/**
 * What a user has asked or answers, oldest first. A lesson that never was is nothing that he has answered, unless somebody
 * has written there: he would never read it.
 */
export const ownQuestions = questions.index((question) => {
  const { askerId, answererId, isDeleted, isDiscussed } = question;
  return isDeleted ? [] : [askerId, wasMissed(question) && !isDiscussed ? '' : answererId].filter(Boolean);
});

export function requireQuestion(id: string): Readonly<Question> {
  return questions.get(id) ?? refuse('问题不存在');
}

export function changeQuestion(id: string, changes: Partial<Omit<Question, 'id'>>): Readonly<Question> {
  return questions.update(id, { ...(changes.state && { stateTime: Date.now() }), ...changes, updateTime: timeText() });
}

/** Whether it is a buyer's video call with a seller, which has no price, no clock and no rating. */
export function isPurchase({ kinds }: Pick<Question, 'kinds'>): boolean {
  return kinds === QUESTION_KINDS.purchase;
}

/** Whether it is answered live, with a clock and a rating. */
export function isLesson(question: Pick<Question, 'kinds'>): boolean {
  return isLive(question) && !isPurchase(question);
}

/** Whether the user asked the question or answers it. */
export function isParty({ askerId, answererId }: Question, userId: string): boolean {
  return !!userId && [askerId, answererId].includes(userId);
}

/** The users whom the asker picked to get the question, if any. */
export function namedAnswerers({ cfg }: Question): string[] {
  return (JSON.parse(cfg) as DispatchOptions).online?.split(',') ?? [];
}

export function questionInfo(stored: Question): QuestionInfo {
  const {
    priceFen,
    rewardFen,
    subsidyFen,
    isFreeTry,
    isChannelPaid,
    isFixedPrice,
    stateTime,
    askerFlag,
    answererFlag,
    isDeleted,
    isDiscussed,
    isForOne,
    ...question
  } = stored;
  const asker = faceOf(question.askerId);
  const answerer = question.answererId ? faceOf(question.answererId) : { name: '', avatar: '' };
  return {
    ...question,
    // Whom the asker has picked is nobody else's business, and she knows it.
    cfg: '{}',
    askerName: asker.name,
    askerAvatar: asker.avatar,
    answererName: answerer.name,
    answererAvatar: answerer.avatar,
    money: priceFen / 100,
    reward: rewardFen / 100,
  };
}
