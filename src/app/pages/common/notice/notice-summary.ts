import { inject, signal } from '@angular/core';
import type { NoticeInfo } from '@/records/notice';
import { NoticeService } from '@/services/api/notice.service';
import { LatestRead } from '@/shared/lists/latest-read';

/** Without an order these are the newest nine, oldest first. */
const NEWEST = { pageNum: 1, pageSize: 9, total: 0 };

/** How many of the latest notices are unread, and the newest of them all. */
export class NoticeSummary {
  private readonly notices = inject(NoticeService);
  private readonly read = new LatestRead();

  readonly count = signal(0);
  readonly newest = signal<NoticeInfo | undefined>(undefined);

  async load(): Promise<void> {
    const answer = await this.read.run(this.notices.loadNoticePage(NEWEST));
    if (!answer) return;
    this.count.set(answer.rows.filter((notice) => this.notices.getLocalNoticeState(notice) === '0').length);
    this.newest.set(answer.rows.at(-1));
  }
}
