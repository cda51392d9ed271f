import { Injectable, inject } from '@angular/core';
import type { Data, Once, Page, PageQuery } from '@/records/api-response';
import { parseContent, type ChatLog, type ChatSession, type NewChatLog } from '@/records/chat';
import { HttpService } from '@/services/core/http.service';

/** The chats about mall orders: their sessions and messages. */
@Injectable({ providedIn: 'root' })
export class ChatService {
  static readonly parseContent = parseContent;

  private readonly http = inject(HttpService);

  loadChatSessionPage = () => this.http.get<Page<ChatSession>>('/velko/chat/sessionList');
  getChatSession = (id: string) => this.http.post<Data<ChatSession>>('/velko/chat/getSession', { id });
  /** Answers the order's session, also if it has one already. */
  newSession = (body: { order: { id: string } }) => this.http.post<Data<ChatSession>>('/velko/chat/newSession', body);
  /** `kinds` is "byme" from the buyer. */
  setReadChat = (body: { orderId: string; kinds: 'byme' | 'tome' }) => this.http.post('/velko/chat/setRead', body);

  loadChatLogPage = (query: PageQuery & { sessionId: string }) =>
    this.http.get<Page<ChatLog>>('/velko/chat/logList', query);
  addChatLog = (body: Once<NewChatLog>) => this.http.post<Data<string>>('/velko/chat/pushLog', body);
  deleteLog = (body: { id: string }) => this.http.post('/velko/chat/deleteLog', body);
}
