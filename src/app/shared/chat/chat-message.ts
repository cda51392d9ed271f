import { jsonObject, parseString, type Maybe } from '@/basics/values';
import type { ChatContent, ChatLog } from '@/records/chat';
import { isWebAddress } from '@/services/utils/page';

type Sender = Pick<ChatLog, 'fromUserId' | 'fromUserName' | 'fromUserAvatar'>;

/** A row of a chat's log, as the server keeps it. */
export type StoredMessage = Sender & Pick<ChatLog, 'id' | 'content' | 'createTime'>;

/** What every chat sends to the server; each adds fields of its own. */
export type OutgoingMessage = Sender & Pick<ChatLog, 'relationId' | 'content'> & { data: ChatContent };

/** A message as it is shown. */
export interface ChatMessage extends Sender {
  /** Empty for a line from a client that relays none. */
  id: string;
  /** Missing until the server has confirmed the message to this device, by its log or by storing it. */
  createTime?: string | number;
  data: Record<keyof ChatContent, string>;
}

/** The address if it may be shown, else none. */
export function webAddress(value: unknown): string {
  return typeof value === 'string' && isWebAddress(value) ? value : '';
}

/** All five fields in their order, holding only what can be shown. */
export function contentOf(sent: Maybe<Partial<Record<keyof ChatContent, unknown>>>): ChatMessage['data'] {
  return {
    txt: typeof sent?.txt === 'string' ? sent.txt : '',
    pic: webAddress(sent?.pic),
    voice: webAddress(sent?.voice),
    video: webAddress(sent?.video),
    file: webAddress(sent?.file),
  };
}

/** What copying a message gives; empty only for a message with nothing in it. */
export function gistOf({ pic, voice, video, file, txt }: ChatMessage['data']): string {
  return pic || voice || video || file || txt;
}

/** Reads a line of the room socket, in which the sender may have written anything. */
export function readLine(line: unknown): ChatMessage | undefined {
  const { id, fromUserId, fromUserName, fromUserAvatar, data: sent } = Object(line);
  const data = contentOf(sent);
  if (!gistOf(data)) return undefined;
  return {
    id: wordOf(id),
    fromUserId: wordOf(fromUserId),
    fromUserName: wordOf(fromUserName),
    fromUserAvatar: webAddress(fromUserAvatar),
    data,
  };
}

export function readRow(row: Maybe<StoredMessage>): ChatMessage | undefined {
  const message = readLine({ ...row, data: jsonObject(row?.content, null) });
  return message && { ...message, createTime: row?.createTime ?? '' };
}

/** A name or an id as text; empty for anything else. */
export function wordOf(value: unknown): string {
  return typeof value === 'object' ? '' : parseString(value);
}
