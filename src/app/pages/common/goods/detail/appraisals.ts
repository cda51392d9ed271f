import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data, type Page } from '@/records/api-response';
import type { AppraiseContent, AppraiseDraft, GoodsAppraise, GoodsInfo } from '@/records/goods';
import { parseAppraiseJson } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import { GlobalData } from '@/services/core/global-data';
import { isWebAddress } from '@/services/utils/page';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { Reading } from '@/shared/reading';
import { Wish } from '@/shared/wish';

const NEWEST = { pageNum: 1, pageSize: 100, orderByColumn: 'create_time', isAsc: 'desc' } as const;

/** One that was just written has no author, time or place: the server answers only its id. */
type Listed = AppraiseDraft & Partial<GoodsAppraise> & { id: string };

export interface ShownAppraisal extends AppraiseContent {
  record: Listed;
  isOwn: boolean;
}

/** The newest appraisals of a goods, and the one that the user is writing. */
export class Appraisals {
  private readonly api = inject(GoodsService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly wish = new Wish<Data<string>>();

  readonly read = new Reading<Page<Listed>>(() => this.api.loadAppraise({ ...NEWEST, goodsId: this.goods.id }));
  readonly list = computed(() => this.read.value()?.rows.map((record) => this.shown(record)) ?? []);
  readonly count = signal(0);
  readonly isWriting = signal(false);
  readonly text = signal('');

  constructor(private readonly goods: GoodsInfo) {
    this.count.set(goods.appraise || 0);
  }

  write(): void {
    this.isWriting.set(true);
  }

  /** The box closes first, so that a second tap sends nothing. */
  async save(): Promise<void> {
    if (!this.isWriting()) return;
    this.isWriting.set(false);
    const draft = { id: '', goodsId: this.goods.id, content: this.text() };
    const answer = await firstValueFrom(this.wish.post(this.api.saveAppraise, draft));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    // A list that was slow may have brought it already.
    this.changeList(answer.data, { ...draft, id: answer.data });
    this.count.update((count) => count + 1);
  }

  async delete({ record }: ShownAppraisal): Promise<void> {
    const question = { message: '您确认删除此评论吗?', success: null };
    if (!(await this.confirm.run(this.api.deleteAppraise(record), question))) return;
    this.changeList(record.id);
    this.count.update((count) => Math.max(0, count - 1));
  }

  /** Takes one out, or puts it at the end. */
  private changeList(id: string, ...written: Listed[]): void {
    this.read.update((page) => page && { ...page, rows: [...page.rows.filter((row) => row.id !== id), ...written] });
  }

  private shown(record: Listed): ShownAppraisal {
    const { txt, picArr, videoUrl } = parseAppraiseJson(record);
    return {
      record,
      txt,
      picArr: picArr.filter(isWebAddress),
      videoUrl: isWebAddress(videoUrl) ? videoUrl : null,
      isOwn: !!record.userId && record.userId === this.globalData.getUserProfile().userId,
    };
  }
}
