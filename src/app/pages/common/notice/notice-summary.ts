import { computed, inject } from '@angular/core';
import type { Page } from '@/records/api-response';
import type { NoticeInfo } from '@/records/notice';
import { NoticeService } from '@/services/api/notice.service';
import { Reading } from '@/shared/reading';

/** Without an order these are the newest nine, oldest first. */
const NEWEST = { pageNum: 1, pageSize: 9, total: 0 };

/** How many of the latest notices are unread, and the newest of them all. */
export class NoticeSummary extends Reading<Page<NoticeInfo>> {
  private readonly notices = inject(NoticeService);
  private readonly rows = computed(() => this.value()?.rows ?? []);

  readonly count = computed(() => this.rows().filter((row) => this.notices.getLocalNoticeState(row) === '0').length);
  readonly newest = computed(() => this.rows().at(-1));

  constructor() {
    super(() => this.notices.loadNoticePage(NEWEST));
  }
}
