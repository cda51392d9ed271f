import type { Data, Page } from '@/records/api-response';
import type { ChatLog, ChatSession } from '@/records/chat';
import { orderOfParty } from '../data/orders/order-access';
import {
  addLine,
  chatLines,
  logOf,
  markRead,
  openSession,
  orderOfSession,
  sessionView,
  sessionsOf,
} from '../data/orders/chat';
import { nested, text } from '../frame/fields';
import { taking, type Routes } from '../frame/operation';
import { page } from '../frame/paging';
import { MAX_LINE_BYTES, chatContent, ownLine } from './question-chat';

export const chat: Routes = {
  'GET /velko/chat/sessionList': ({ userId }): Page<ChatSession> => {
    const rows = sessionsOf(userId);
    return { rows, total: rows.length };
  },
  'POST /velko/chat/getSession': ({ userId, body }): Data<ChatSession> => ({
    data: sessionView(orderOfSession(text(body['id']), userId), userId),
  }),
  'POST /velko/chat/newSession': ({ userId, body }): Data<ChatSession> => {
    const order = orderOfParty(text(nested(body['order'])['id']), userId);
    openSession(order);
    return { data: sessionView(order, userId) };
  },
  'POST /velko/chat/setRead': ({ userId, body }): void => markRead(orderOfParty(text(body['orderId']), userId), userId),

  'GET /velko/chat/logList': ({ userId, query }): Page<ChatLog> =>
    page(logOf(orderOfSession(text(query['sessionId']), userId)), query),
  'POST /velko/chat/pushLog': taking(MAX_LINE_BYTES, ({ userId, body }): Data<string> => ({
    data: addLine(orderOfSession(text(body['sessionId']), userId), userId, chatContent(body['content'])).id,
  })),
  'POST /velko/chat/deleteLog': ({ userId, body }): void => {
    const { id, orderId } = ownLine(chatLines.get(text(body['id'])), userId);
    orderOfSession(orderId, userId);
    chatLines.remove(id);
  },
};
