import type { Data, Once, Page, PageQuery } from '@/records/api-response';
import type { PushMessages } from '@/records/push-messages';
import type { Answer } from '@/services/core/http.service';
import type { Readable } from '../reading';
import type { ChatMessage, OutgoingMessage, StoredMessage } from './chat-message';

/** The push that tells of a stored message, and who gets it; nobody if `to` is empty. */
export interface ChatNotice {
  to?: string;
  push: PushMessages['chat'];
}

export type ChatSubject = 'question' | 'order';

/** What makes a chat that of a question or of an order. `Extra` are the fields that only its messages have. */
export interface ChatOptions<Extra extends object> {
  about: ChatSubject;
  /** The id of the question or order, which also names the socket's room. */
  relationId: string;
  loadLog(query: PageQuery): Answer<Page<StoredMessage>>;
  store(message: Once<OutgoingMessage & Extra>): Answer<Data<string>>;
  withdraw(body: { id: string }): Answer;
  /** What the chat is about. It is read whenever the log is, and toasts nothing itself. */
  subject: readonly Readable[];
  /** Without them nothing is sent. */
  extraFields(): Extra | undefined;
  notice(): ChatNotice | Promise<ChatNotice>;
  /** Hears of each socket line of somebody else that is shown. */
  hearLine?(message: ChatMessage): void;
  /** Hears of a socket line that belongs to another question or order. Without it such a line is dropped. */
  switchTo?(relationId: string): void;
  /** Hears of a notice for another question or order. */
  hearOtherNotice?(relationId: string): void;
}
