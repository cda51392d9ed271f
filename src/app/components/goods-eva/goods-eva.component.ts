import { Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { MediaDraft } from '@/components/media-grid/media-draft';
import { MediaGridComponent } from '@/components/media-grid/media-grid.component';
import { StarChoiceComponent } from '@/components/stars/star-choice.component';
import { isOk } from '@/records/api-response';
import type { AppraiseContent, AppraiseDraft } from '@/records/goods';
import { parseAppraiseJson } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { RecordSave } from '@/shared/record-save';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';

const FIRST_GRADE = 5;

/** The buyer's appraisal of an order's goods: pictures, a video, stars and a text. */
@Component({
  selector: 'goods-eva',
  imports: [IonButton, LoadStateComponent, MediaGridComponent, StarChoiceComponent, TextModelDirective],
  // What is entered before the stored appraisal has come would be replaced by it.
  host: { '[attr.inert]': 'stored.isLoading() ? "" : null' },
  template: `
    @if (stored.status() === 'error') {
      <app-load-state [of]="stored" />
    } @else {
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
      <ion-button expand="block" [disabled]="stored.isLoading() || saving.busy()" (click)="saveAppraise()"
        >提 交</ion-button
      >
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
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
  protected readonly saving = new OneAtATime();

  readonly goodsId = input.required<string>();
  readonly orderId = input.required<string>();
  /** After each successful save. */
  readonly exit = output<AppraiseDraft>();

  protected readonly grade = signal(FIRST_GRADE);
  protected readonly txt = signal('');
  private readonly order = computed(() => ({ goodsId: this.goodsId(), orderId: this.orderId() }));
  protected readonly stored = new Reading((order) => this.goods.loadWithOrder(order), { about: this.order });
  private id?: string;
  private record = new RecordSave<AppraiseDraft>();

  constructor() {
    onScreen({ about: this.order, shown: () => this.stored.status() === 'resolved' || this.stored.reload() });
    effect(() => {
      this.order();
      const appraise = this.stored.value();
      untracked(() => this.show(appraise ?? {}));
    });
  }

  protected saveAppraise(): Promise<void> {
    return this.saving.run(async () => {
      if (!(await this.media.settled())) return;
      const appraise = this.entered();
      const answer = await this.record.run(appraise, this.goods.saveAppraise);
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.id = answer.data;
      this.exit.emit({ ...appraise, id: this.id });
    });
  }

  private show(appraise: Partial<AppraiseDraft>): void {
    const { picArr, videoUrl, txt } = parseAppraiseJson(appraise);
    this.id = appraise.id;
    this.record = new RecordSave();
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
    return { id: this.id, ...this.order(), grade: this.grade(), content: JSON.stringify(content) };
  }
}
