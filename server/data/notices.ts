import { isPersonal, type NoticeInfo } from '@/records/notice';
import { Kind } from '../frame/store';
import { requireUser } from './users';

interface Notice extends NoticeInfo {
  /** Who gets a personal notice; empty on a broadcast. */
  userId: string;
}

export const notices = new Kind<Notice>('notice', { owners: ['userId'] });

/** Tells a user what has happened without them. */
export function inform(userId: string, fromName: string, title: string, content: string): void {
  notices.add({ userId, toType: 'PSN', fromName, title, content, state: '0' });
}

/** A user's personal notices, and the broadcasts since the account was opened. */
export function noticesOf(userId: string): Readonly<Notice>[] {
  const since = requireUser(userId).createTime;
  return notices.filter((notice) => (isPersonal(notice) ? notice.userId === userId : notice.createTime >= since));
}
