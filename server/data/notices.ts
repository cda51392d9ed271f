import { isPersonal, type NoticeInfo } from '@/records/notice';
import type { PushMessage } from '@/records/push-messages';
import { FORMER_USER, Kind } from '../frame/store';
import { push } from '../push/publish';
import { requireUser } from './users';

interface Notice extends NoticeInfo {
  /** Who gets a personal notice; empty on a broadcast. */
  userId: string;
}

export const notices = new Kind<Notice>('notice', { owners: ['userId'] });

/** Tells a user what has happened without them: in a notice, and at once on the devices that are open. */
export function inform(
  userId: string,
  fromName: string,
  title: string,
  text: string,
  news: PushMessage = { type: 'urge', title },
): void {
  if (userId === FORMER_USER) return;
  // A notice is markup, and the text may hold what others have written.
  const content = text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('\n', '<br>');
  notices.add({ userId, toType: 'PSN', fromName, title, content, state: '0' });
  push(userId, news);
}

/** A user's personal notices, and the broadcasts since the account was opened. */
export function noticesOf(userId: string): Readonly<Notice>[] {
  const since = requireUser(userId).createTime;
  return notices.filter((notice) => (isPersonal(notice) ? notice.userId === userId : notice.createTime >= since));
}
