import {
  Component,
  DestroyRef,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
} from '@angular/core';
import type { Data } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import type { MarkedGoods } from '@/records/goods-display';
import { QUESTION_KINDS } from '@/records/question';
import { GlobalData } from '@/services/core/global-data';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { DISPATCH_MANNERS } from '@/shared/asking/dispatch-manner';
import { goodsBody } from '@/shared/asking/question-bodies';
import { onScreen } from '@/shared/screen/on-screen';
import { Wish } from '@/shared/wish';
import { GoodsFooterComponent } from '../goods-footer/goods-footer.component';
import { Checkout } from './checkout';
import { OrderSheetComponent } from './order-sheet.component';

const CALL_TERMS = { kinds: QUESTION_KINDS.purchase, batch: '0', money: 0 } as const;

/** The two ways to buy a product: at once, or in a video call, whose dispatch the host shows. */
@Component({
  selector: 'goods-buy',
  imports: [GoodsFooterComponent, OrderSheetComponent],
  template: `
    @if (!seebuy()) {
      <goods-footer [goods]="marked()" (like)="like.emit()" (favorite)="favorite.emit()" (appraise)="appraise.emit()">
        <div class="ways">
          <button type="button" (click)="tryCallProc()">视频购买</button>
          <button type="button" class="direct" (click)="isOpen.set(true)">直接购买</button>
        </div>
      </goods-footer>
    }
    @if (isOpen()) {
      <app-order-sheet [checkout]="checkout" (pay)="checkout.postBuyGoods(goods())" (closed)="close()" />
    }
  `,
  styleUrl: './goods-buy.component.scss',
})
export class GoodsBuyComponent {
  private readonly follower = inject(DispatchFollower);
  private readonly globalData = inject(GlobalData);
  private readonly life = inject(DestroyRef);
  private readonly native = inject(NativeService);
  private readonly call = new Wish<Data<string>>();

  readonly goods = input.required<GoodsInfo | MarkedGoods>();
  /** In the purchase room: no footer, and the order is open from the start. */
  readonly seebuy = input(false, { transform: booleanAttribute });
  /** The ids of the goods' staff who are online, joined by commas. */
  readonly onlineStaffs = input<string | null>(null);
  readonly payed = output<{ paymented: true; orderId: string }>();
  readonly hidden = output();
  readonly like = output();
  readonly favorite = output();
  readonly appraise = output();

  protected readonly checkout = new Checkout(
    () => this.goods().id,
    (orderId) => this.payOK(orderId),
  );
  protected readonly isOpen = linkedSignal(this.seebuy);
  protected readonly marked = computed(() => ({ goodjobFlag: false, favoritesFlag: false, ...this.goods() }));
  private readonly canPreset = computed(
    () => this.isOpen() && !this.seebuy() && this.checkout.basket.skuList().length > 0,
  );

  constructor() {
    const { basket, addresses } = this.checkout;
    onScreen({
      about: () => this.goods().id,
      shown: () => {
        this.checkout.forget();
        void addresses.read.reload();
        void basket.read.reload();
      },
    });
    effect(() => this.canPreset() && untracked(() => basket.presetFirst()));
  }

  protected close(): void {
    this.isOpen.set(false);
    this.checkout.forget();
    this.hidden.emit();
  }

  protected async tryCallProc(): Promise<void> {
    if (!(await hasLessonPermissions(this.native))) return;
    const asker = { online: this.onlineStaffs(), askerAvatar: this.globalData.userProfile().avatar };
    await this.follower.askPost(goodsBody(this.goods(), CALL_TERMS, asker), DISPATCH_MANNERS.purchase, this.call);
  }

  private payOK(orderId: string): void {
    this.isOpen.set(false);
    if (!this.life.destroyed) this.payed.emit({ paymented: true, orderId });
  }
}
