/** Unread, read. */
export type NoticeState = '0' | '1';

/** A text that the marketplace sends to one user or to all. */
export interface NoticeInfo {
  id: string;
  title: string;
  /** The JSON text of a `NoticeContent`, or HTML. */
  content: string;
  fromName: string;
  /** "PSN" for a personal notice; anything else is a broadcast. */
  toType: string;
  /** The server knows it of personal notices only. */
  state: NoticeState;
  createTime: string;
}

export function isPersonal({ toType }: Pick<NoticeInfo, 'toType'>): boolean {
  return toType === 'PSN';
}
