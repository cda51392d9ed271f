import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { play, trashOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import type { ShownGoods } from '@/records/goods-display';
import { GoodsMarks } from '@/shared/goods-marks';

/** One goods in a waterfall: cover, title, owner and likes. */
@Component({
  selector: 'app-goods-card',
  imports: [IonIcon, DefaultAvatarPipe, DefaultPicPipe],
  templateUrl: './goods-card.component.html',
  styleUrl: './goods-card.component.scss',
  host: { role: 'article' },
  // Cards arrive one by one, and each would have all before it checked again.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GoodsCardComponent {
  private readonly marks = inject(GoodsMarks);

  readonly goods = input.required<ShownGoods>();
  /** In widths of the card. */
  readonly coverHeight = input.required<number>();
  /** The copy that is laid over the small one once the card nears the screen. */
  readonly coverSize = input.required<string>();
  readonly hasBin = input(false);
  readonly open = output();
  readonly remove = output();

  protected readonly likes = computed(() => this.marks.countOf(this.goods(), 'goodjob'));
  protected readonly icons = { play, trashOutline };
  /** Given up when it can't be loaded. */
  protected readonly cover = linkedSignal(() => this.goods().defaultLogo);
}
