import { jsonObject, type Maybe } from '@/basics/values';

/** What a notice or a daily task shows: a message, perhaps with a recording. */
export interface NoticeContent {
  type: 'voice' | 'video' | null;
  url: string | null;
  /** Whole seconds. */
  duration: number | null;
  taskIds: string | null;
  /** HTML. */
  message: string | null;
}

const EMPTY_CONTENT: NoticeContent = { type: null, url: null, duration: null, taskIds: null, message: null };

/** Reads the JSON text of a content. Where it holds no object, the content is `plainMessage` alone. */
export function readNoticeContent(json: Maybe<string>, plainMessage: Maybe<string> = json): NoticeContent {
  const content = { ...EMPTY_CONTENT, ...jsonObject<Partial<NoticeContent>>(json, { message: plainMessage || null }) };
  return { ...content, duration: content.duration && Math.ceil(content.duration) };
}
