import type { ChatContent, ChatLog } from './chat';
import { nameOf, parseFloat, toDecimal, type Maybe } from '@/basics/values';

const QUESTION_STATE_NAMES = {
  '0': '派单中',
  '1': '答疑中',
  '2': '待评价',
  '3': '待结算',
  '4': '已结算',
  '-1': '已超时',
  '-2': '已取消',
  '-3': '已中止',
} as const;

export type QuestionState = keyof typeof QUESTION_STATE_NAMES;

/** Those in which its asker has rated it, or can no more. */
export const EVALUATED_STATES: string[] = ['3', '4', '-3'] satisfies QuestionState[];

/** What the server says when a question has become dearer than its asker has seen. */
export const CHANGED_PRICE_TEXT = '价格已变化，请确认后重新提问';
/** Before it stands whose balance doesn't do, if it isn't the user's own. */
export const NO_MONEY_TEXT = '余额不足';
/** What both read of a lesson in which they never met. */
export const MISSED_TEXT = '双方未能见面，答疑已取消，未产生费用';
/** What the answerer reads once she has ended the lesson. Until she has rated it, she still sees and hears him. */
export const STOPPED_BY_ASKER_TEXT = '对方已结束答疑，继续讲解不会计费';

const MODE_NAMES = { '0': '计件结算', '2': '计件结算', '3': '计时结算' };

export const QUESTION_KINDS = { live: '0', task: '1', familyTask: '-1', courseware: '-2', purchase: '-3' } as const;

export type QuestionKinds = (typeof QUESTION_KINDS)[keyof typeof QUESTION_KINDS];

/** Followed by a goods id, this channel code marks a question asked from that service. */
export const GOODS_CHANNEL = 'CW';
/** Followed by a goods id, this channel code marks a video purchase. */
export const PURCHASE_CHANNEL = 'SB';

/** One asked question. Sums are yuan. */
export interface QuestionInfo {
  id: string;
  state: QuestionState;
  kinds: QuestionKinds;
  /** Priced per question, or per minute. */
  batch: '0' | '1';
  title: string;
  content: string;
  /** A `DispatchOptions` as JSON text. */
  cfg: string;
  sceneCode: string;
  sceneName: string;
  labelCode: string;
  labelName: string;
  imgUrl: string;
  voiceUrl: string;
  videoUrl: string;
  askerId: string;
  askerName: string;
  askerAvatar: string;
  /** Empty, like name and avatar, until somebody takes the question. */
  answererId: string;
  answererName: string;
  answererAvatar: string;
  /** The asker's bought membership that covers the label, or empty. */
  memId: string;
  /** The level asked for, 1 to 3. */
  answererLevel: number;
  /** Empty for the default channel, a channel's code, or "CW" (courseware) or "SB" (purchase) and a goods id. */
  channelCode: string;
  money: number;
  reward: number;
  charityFlag?: '1';
  cityCode: string;
  answererStars?: number;
  /** An `EvaluateDesc` as JSON text. */
  answererDesc?: string;
  /** In seconds. */
  duration: number;
  /** Only of a lesson, and only where it is read by its id. */
  timing?: LessonTime;
  createTime: string;
  updateTime: string;
}

export interface DispatchOptions {
  /** The only users who get the offer, joined by commas. */
  online?: string;
}

/** A question as it is asked. The server takes the asker from the login and the price from its own tables. */
export type NewQuestion = Pick<QuestionInfo, 'kinds' | 'title' | 'labelCode'> &
  Partial<Omit<QuestionInfo, 'id' | 'imgUrl' | 'voiceUrl' | 'memId' | 'answererLevel' | 'money'>> & {
    id?: null;
    imgUrl?: string | null;
    voiceUrl?: string | null;
    memId?: string | null;
    answererLevel?: number | string;
    money?: number | string;
    /** The price that the asker has seen, so that a dearer one takes nothing. */
    agreedPrice?: number;
  };

/** A question in the queue of tasks. */
export interface QuestionQueueItem extends Omit<QuestionInfo, 'id'> {
  /** The row's own id, by which it is grabbed. Missing once the question has left the queue. */
  id?: string;
  questionId: string;
  /** Whether the asker is online. */
  online?: boolean;
  /** "0" while that side has unread messages. */
  askerFlag: '0' | '1';
  answererFlag: '0' | '1';
  /** How it is settled; see `getModeName`. */
  mode: string;
}

/** A row of one's own lists. On both sides `answererFlag` is "0" while the reader has unread messages. */
export type ListedQuestion = QuestionInfo & Pick<QuestionQueueItem, 'answererFlag'>;

/** A row of a channel's list, which strangers read too. */
export type ChannelQuestion = Pick<
  QuestionInfo,
  | 'id'
  | 'state'
  | 'kinds'
  | 'batch'
  | 'labelCode'
  | 'imgUrl'
  | 'duration'
  | 'createTime'
  | 'askerName'
  | 'answererId'
  | 'answererName'
  | 'answererAvatar'
  | 'answererStars'
>;

/** A recorded explanation. */
export interface QuestionReply {
  /** In seconds. */
  duration: number;
  voiceUrl: string;
  /** The first picture that the answerer added. */
  imgUrl: string | null;
  questionId: string;
  /** The timeline of whiteboard and document commands, as JSON text. */
  content: string;
}

/** One message of the chat of the question `relationId`. */
export type QuestionChatLog = Omit<ChatLog, 'sessionId' | 'relationType'>;

/** A message as it is sent. `byme` is "1" when the asker writes. */
export type NewQuestionChatLog = Omit<QuestionChatLog, 'id' | 'createTime'> & { data: ChatContent; byme: '0' | '1' };

/** The words of an evaluation. */
export interface EvaluateDesc {
  txt?: string;
  solved: boolean;
}

/** Of a question or a call. A live room sends its id in both fields. */
export interface Evaluation {
  questionId: string;
  callId?: string;
  stars: number;
  /** An `EvaluateDesc` as JSON text. */
  evaluateDesc: string;
}

/** A lesson's clock: not started, running, paused or stopped. */
export const TIMING = { notStarted: '0', running: '1', paused: '-1', stopped: '2' } as const;

export type TimingFlag = (typeof TIMING)[keyof typeof TIMING];

/** What the server knows of a lesson's clock. Both sides set theirs by it. */
export interface LessonTime {
  timingFlag: TimingFlag;
  /** How long the lesson has run. */
  seconds: number;
  /** How long it has stood, because it was paused or somebody was away. */
  pauseSeconds: number;
  /** Set while the two aren't both in the room, so that the clock stands: "still" if they have never met there. */
  apart?: 'still' | 'again';
  /** Why it was stopped, for a reader who has not stopped it. */
  endText?: string;
  /** Whether the reader is in the room, on whichever device. */
  isReaderIn?: boolean;
}

/** What a room tells the billing clock of its question or call. */
export interface Timing {
  id: string;
  initiator: '0' | '1';
  pauseSeconds: number;
}

export function getQuestionStateName({ state }: { state?: unknown }): string {
  return nameOf(QUESTION_STATE_NAMES, state, '');
}

export function getModeName({ mode }: { mode?: Maybe<string> }): string {
  return nameOf(MODE_NAMES, mode, '套餐结算');
}

/** Whether it is answered in a room. All other kinds are answered by a recording. */
export function isLive({ kinds }: Pick<QuestionInfo, 'kinds'>): boolean {
  return kinds !== QUESTION_KINDS.task && kinds !== QUESTION_KINDS.familyTask;
}

/** Whether a live question is being answered, so that its room can be entered again. */
export function isRunningLesson(question: Pick<QuestionInfo, 'kinds' | 'state'>): boolean {
  return isLive(question) && question.state === '1';
}

/**
 * Whether its lesson was cancelled because the two never met. Who cancels a live question herself has no answerer yet,
 * while a task may name one from the start.
 */
export function wasMissed(question: Pick<QuestionInfo, 'kinds' | 'state' | 'answererId'>): boolean {
  return isLive(question) && question.state === '-2' && !!question.answererId;
}

/** Whether no second of its lesson was counted. It is paid only if its asker says that it has solved her question. */
export function endedUncounted(question?: Pick<QuestionInfo, 'duration' | 'timing'>): boolean {
  return question?.timing?.timingFlag === TIMING.stopped && question.timing.seconds < 1 && !question.duration;
}

type Amount = Maybe<number | string>;

/** What a question is worth. A price per minute is no sum, so there only the reward counts. */
export function getAllMoney({ batch, money, reward }: { batch?: string; money?: Amount; reward?: Amount }): number {
  return toDecimal(parseFloat(reward) + (batch === '1' ? 0 : parseFloat(money)));
}

/** The picture that stands for a question whose `imgUrl` may list several; empty when it has none. */
export function firstPicture({ imgUrl }: { imgUrl?: Maybe<string> }): string {
  return (imgUrl ?? '').split(',')[0];
}
