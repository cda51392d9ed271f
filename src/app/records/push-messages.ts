import type { CallKinds } from './call';
import type { QuestionState } from './question';

/** A user's pushes arrive on this topic, followed by the user's id. */
export const TOPIC_ROOT = 'TOPIC_USER_PTP_';

/** "taken" also calls the asker into the room, and "expected" the answerer. */
export const SOLVE_CODE = { offer: '1', cancelled: '2', taken: '3', nobody: '4', closed: '5', expected: '6' } as const;

export const LOST_GRAB_TEXT = '哎呀，手慢了,有人抢先一步啦!';
export const OWN_GRAB_TEXT = '您已在另一台设备上接单';

/** News from the server's dispatch of a live question. */
export interface SolveMessage {
  type: 'solve';
  code: (typeof SOLVE_CODE)[keyof typeof SOLVE_CODE];
  /** The question. */
  tid: string;
  /** Its asker. */
  uid: string;
  /** Who has taken it. */
  answererId?: string;
  channelCode?: string;
  state?: QuestionState;
}

/** One step of a direct call. The user is always its sender; an answer echoes the rest from the call. */
export interface CallSignal {
  type: 'call';
  code: 'call' | 'accept' | 'reject' | 'busying' | 'hangup';
  userId: string;
  userName?: string;
  userAvatar?: string;
  questionId?: string;
  /** One code, or several joined by commas. */
  labelCode?: string;
  kinds?: CallKinds | '';
  os?: string;
  /** The call log that the callee created on accepting. It names the room. */
  callId?: string;
  /** Only in a video purchase. */
  goodsId?: string;
}

/** Every kind of push with its fields. A new line here does not compile until it has a handler. */
export interface PushMessages {
  solve: SolveMessage;
  call: CallSignal;
  /** With `questionId` it tells of a change to that question. */
  urge: { type: 'urge'; title: string; questionId?: string };
  /** `byGuest` is "1" when neither of the question's two parties has written. */
  chat: { type: 'chat'; questionId?: string; orderId?: string; byGuest?: string };
  aftercare: { type: 'aftercare' };
  /** A response brings one picture's address, or several joined by commas. */
  peek: { type: 'peek'; kinds: 'request' | 'response'; fromUserId?: string; url?: string };
  network: { type: 'network' };
  voipBinding: { type: 'voipBinding'; clientId: string };
}

export type PushMessage = PushMessages[keyof PushMessages];

/** A message with the moment at which it reached this device, in milliseconds since 1970. */
export type Received<Message> = Message & { time?: number };

export type PushHandlers = { [Type in keyof PushMessages]: (message: Received<PushMessages[Type]>) => unknown };
