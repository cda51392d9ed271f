import type { QuestionState } from './question';

/** About a label, between asker and answerer; or between bound accounts or pairing partners. */
export type CallKinds = 'help' | 'common';

/** What the callee sends on accepting a call. "From" is the caller. */
export interface NewCall {
  fromUserId: string;
  fromUserName: string;
  fromUserAvatar: string;
  toUserId: string;
  toUserName: string;
  toUserAvatar: string;
  kinds: CallKinds;
  /** The call's label codes, joined by commas. */
  taskId?: string;
}

/** The server's record of a direct call. */
export interface CallLog extends NewCall {
  id: string;
  state: QuestionState;
  imgUrl?: string;
  createTime: string;
}
