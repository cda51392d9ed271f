import { Component, effect, inject, input, output, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { firstValueFrom } from 'rxjs';
import { MediaDraft } from '@/components/media-grid/media-draft';
import { MediaGridComponent } from '@/components/media-grid/media-grid.component';
import { StarChoiceComponent } from '@/components/stars/star-choice.component';
import { isOk } from '@/records/api-response';
import type { AppraiseContent, AppraiseDraft } from '@/records/goods';
import { parseAppraiseJson } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';
import { OneAtATime } from '@/shared/one-at-a-time';
import { TextModelDirective } from '@/shared/text-model.directive';

const FIRST_GRADE = 5;

/** The buyer's appraisal of an order's goods: pictures, a video, stars and a text. */
@Component({
  selector: 'goods-eva',
  imports: [IonButton, MediaGridComponent, StarChoiceComponent, TextModelDirective],
  // What is entered before the stored appraisal has come would be replaced by it.
  host: { '[attr.inert]': 'stored.state() === "loading" ? "" : null' },
  template: `
    <app-media-grid [media]="media" />
    <app-star-choice label="综合评份" [(stars)]="grade" />
    <label class="field">
      <textarea
        rows="8"
        maxlength="4000"
        aria-label="评价内容"
        placeholder="请输入您此刻所想吧..."
        [(appText)]="txt"
      ></textarea>
    </label>
    <ion-button expand="block" [disabled]="stored.state() === 'loading' || saving.busy()" (click)="saveAppraise()"
      >提 交</ion-button
    >
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--velko-space-3);
    }

    textarea {
      field-sizing: content;
      min-height: 8lh;
    }
  `,
})
export class GoodsEvaComponent {
  private readonly goods = inject(GoodsService);
  private readonly utils = inject(Utils);
  protected readonly media = new MediaDraft();
  protected readonly stored = new LatestRead();
  protected readonly saving = new OneAtATime();

  readonly goodsId = input.required<string>();
  readonly orderId = input.required<string>();
  /** After each successful save. */
  readonly exit = output<AppraiseDraft>();

  protected readonly grade = signal(FIRST_GRADE);
  protected readonly txt = signal('');
  private id?: string;

  constructor() {
    effect(() => {
      const order = { goodsId: this.goodsId(), orderId: this.orderId() };
      untracked(() => void this.load(order));
    });
  }

  protected saveAppraise(): Promise<void> {
    return this.saving.run(async () => {
      if (!(await this.media.settled())) return;
      const appraise = this.entered();
      const answer = await firstValueFrom(this.goods.saveAppraise(appraise));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.id = answer.data;
      this.exit.emit({ ...appraise, id: this.id });
    });
  }

  private async load(order: { goodsId: string; orderId: string }): Promise<void> {
    this.show({});
    const answer = await this.stored.run(this.goods.loadWithOrder(order));
    if (answer?.data) this.show(answer.data);
  }

  private show(appraise: Partial<AppraiseDraft>): void {
    const { picArr, videoUrl, txt } = parseAppraiseJson(appraise);
    this.id = appraise.id;
    this.grade.set(appraise.grade ?? FIRST_GRADE);
    this.txt.set(txt ?? '');
    this.media.show({ pictures: picArr, video: videoUrl });
  }

  private entered(): AppraiseDraft {
    const content: AppraiseContent = {
      picArr: [...this.media.pictures()],
      videoUrl: this.media.video() || null,
      txt: this.txt() || null,
    };
    const { id } = this;
    return {
      id,
      goodsId: this.goodsId(),
      orderId: this.orderId(),
      grade: this.grade(),
      content: JSON.stringify(content),
    };
  }
}
