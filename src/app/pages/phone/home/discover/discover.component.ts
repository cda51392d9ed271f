import { Component, effect, inject, input, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageLinks } from '@/services/core/page-link';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { GoodsWaterfallComponent } from '../../goods-list/goods-waterfall.component';
import { homeLabelPicker } from '../home-labels';
import { DiscoverFeed } from './discover-feed';

/** The home's goods by label. */
@Component({
  selector: 'home-discover',
  imports: [
    IonContent,
    GoodsWaterfallComponent,
    LabelStripComponent,
    LoadStateComponent,
    NoDataComponent,
    RefresherComponent,
  ],
  templateUrl: './discover.component.html',
  styleUrl: '../list.scss',
})
export class DiscoverPage {
  private readonly links = inject(PageLinks);

  /** Every new value reloads labels and goods. */
  readonly refreshKey = input('');
  /** Whether the host shows this list at present. */
  readonly showRefresher = input(false);

  protected readonly feed = new DiscoverFeed();

  constructor() {
    effect(() => {
      this.refreshKey();
      untracked(() => void this.feed.loadMyLabelList());
    });
  }

  protected openLabels(): void {
    void this.links.go(homeLabelPicker());
  }
}
