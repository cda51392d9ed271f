import { jsonObject } from '@/basics/values';
import type { Data, Page } from '@/records/api-response';
import type { ChatContent } from '@/records/chat';
import type { QuestionChatLog } from '@/records/question';
import { requireReadable } from '../data/questions/question-access';
import { addMessage, logOf, markRead, messages } from '../data/questions/chat';
import { text, webAddress } from '../frame/fields';
import { refuse, taking, type Routes } from '../frame/operation';
import { page } from '../frame/paging';

const MAX_CONTENT_LENGTH = 20_000;
/** A letter takes up to three bytes. */
export const MAX_LINE_BYTES = 4 * MAX_CONTENT_LENGTH;

export const questionChat: Routes = {
  'GET /velko/questionsChat/loadPage': ({ userId, query }): Page<QuestionChatLog> =>
    page(logOf(requireReadable(text(query['relationId']), userId), userId), query),
  'POST /velko/questionsChat/push': taking(MAX_LINE_BYTES, ({ userId, body }): Data<string> => ({
    data: addMessage(text(body['relationId']), userId, chatContent(body['content'])).id,
  })),
  'POST /velko/questionsChat/delete': ({ userId, body }): void =>
    messages.remove(ownLine(messages.get(text(body['id'])), userId).id),
  'POST /velko/questionsQueue/setRead': ({ userId, body }): void => markRead(text(body['questionId']), userId),
};

/** A line of any chat that the user may withdraw. */
export function ownLine<Line extends { fromUserId: string }>(line: Line | undefined, userId: string): Line {
  if (!line) refuse('消息不存在');
  return line.fromUserId === userId ? line : refuse('只能撤销自己的消息');
}

/** The five fields of a sent message, and nothing else that its JSON text may hold. */
export function chatContent(sent: unknown): ChatContent {
  const { txt, pic, voice, video, file } = jsonObject<ChatContent>(text(sent, MAX_CONTENT_LENGTH), {});
  const content = {
    txt: text(txt, MAX_CONTENT_LENGTH),
    pic: webAddress(pic),
    voice: webAddress(voice),
    video: webAddress(video),
    file: webAddress(file),
  };
  return Object.values(content).some(Boolean) ? content : refuse('消息不能为空');
}
