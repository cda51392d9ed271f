import { isPersonal, type NoticeInfo } from '@/records/notice';
import { Kind } from '../frame/store';
import { requireUser } from './users';

interface Notice extends NoticeInfo {
  /** Who gets a personal notice; empty on a broadcast. */
  userId: string;
}

export const notices = new Kind<Notice>('notice', { owners: ['userId'] });

/** A user's personal notices, and the broadcasts since the account was opened. */
export function noticesOf(userId: string): Readonly<Notice>[] {
  const since = requireUser(userId).createTime;
  return notices.filter((notice) => (isPersonal(notice) ? notice.userId === userId : notice.createTime >= since));
}
