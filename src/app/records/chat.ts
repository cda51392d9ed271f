import { jsonObject, type Maybe } from '@/basics/values';

/** The body of every chat message. A field without content is empty or missing. */
export interface ChatContent {
  /** The typed text; with a video or a file, that file's name. */
  txt?: string | null;
  pic?: string | null;
  voice?: string | null;
  video?: string | null;
  file?: string | null;
}

/** The conversation about one mall order. */
export interface ChatSession {
  id: string;
  /** The buyer, who opened the session. */
  fromUserId: string;
  fromUserName: string;
  fromUserAvatar: string;
  /** The staff member appointed to the order; empty while there is none. */
  toUserId: string;
  toUserName: string;
  toUserAvatar: string;
  /** "O" for a mall order. */
  relationType: string;
  relationId: string;
  /** The last message's `ChatContent` as JSON text; empty while there is none. */
  content: string;
  updateTime: string;
  /** How many messages wait for the user. */
  count: number;
}

/** A session as one of its two sides sees it. */
export interface ChatSessionView extends ChatSession {
  partnerId: string;
  partnerName: string;
  partnerAvatar: string;
  /** The last message, whose `txt` sums it up. */
  data: ChatContent;
}

/** One message of a session. */
export interface ChatLog {
  id: string;
  sessionId: string;
  relationType: string;
  relationId: string;
  fromUserId: string;
  fromUserName: string;
  fromUserAvatar: string;
  /** A `ChatContent` as JSON text. */
  content: string;
  createTime: string;
}

/** A message on its way to the server. `byme` is "1" from the buyer's side. */
export type NewChatLog = Omit<ChatLog, 'id' | 'createTime'> & { data: ChatContent; byme: '1' | '0' };

/** Completes a session with the other side and one line for its last message. */
export function parseContent(session: ChatSession, userId: Maybe<string>): ChatSessionView {
  const side = session.fromUserId === userId ? 'to' : 'from';
  const message = jsonObject<ChatContent>(session.content, { txt: session.content || '发起了会话' });
  return {
    ...session,
    partnerId: session[`${side}UserId`],
    partnerName: session[`${side}UserName`],
    partnerAvatar: session[`${side}UserAvatar`],
    data: { ...message, txt: summaryOf(message) },
  };
}

function summaryOf({ txt, video, voice, pic }: ChatContent): string {
  if (txt) return txt;
  if (video) return '发来了一段视频';
  if (voice) return '发来了一段录音';
  return pic ? '发来了一张图片' : '';
}
