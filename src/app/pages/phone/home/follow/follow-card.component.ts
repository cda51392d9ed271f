import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ellipsisHorizontal, heart, heartOutline, play, shareSocialOutline, star, starOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { ShownGoods } from '@/records/goods-display';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import type { GoodsReactions } from '@/shared/goods-reactions';

/** One goods of a followed person, with all its pictures and its video. */
@Component({
  selector: 'app-follow-card',
  imports: [IonIcon, DefaultAvatarPipe, DefaultPicPipe, RelativeTimePipe],
  templateUrl: './follow-card.component.html',
  styleUrl: './follow-card.component.scss',
  host: { class: 'card', role: 'article' },
})
export class FollowCardComponent {
  private readonly links = inject(PageLinks);
  protected readonly utils = inject(Utils);

  readonly goods = input.required<ShownGoods>();
  readonly reactions = input.required<GoodsReactions>();
  readonly openMenu = output();

  protected readonly icons = { ellipsisHorizontal, heart, heartOutline, play, shareSocialOutline, star, starOutline };
  protected readonly marked = computed(() => this.reactions().marked(this.goods()));

  protected openDetail(): void {
    void this.links.go('goodsDetail', { id: this.goods().id });
  }
}
