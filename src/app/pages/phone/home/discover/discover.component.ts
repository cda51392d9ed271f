import { Component, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageLinks } from '@/services/core/page-link';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';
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

  /** Whether the host shows this list at present. */
  readonly showRefresher = input(false);

  protected readonly feed = new DiscoverFeed();

  constructor() {
    void this.feed.held.reload();
    onScreen({ changed: () => this.feed.held.reload() });
  }

  protected openLabels(): void {
    void this.links.go(homeLabelPicker());
  }
}
