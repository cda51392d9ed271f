import { Component, effect, inject, input, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { GoodsService } from '@/services/api/goods.service';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { GoodsList } from '../../goods-list/goods-list';
import { GoodsWaterfallComponent } from '../../goods-list/goods-waterfall.component';

/** The goods of one city. The home has no tab for it; the workbench shows it. */
@Component({
  selector: 'home-locality',
  imports: [IonContent, GoodsWaterfallComponent, RefresherComponent],
  template: `
    <ion-content>
      @if (showRefresher()) {
        <app-refresher (refresh)="list.doRefresh()" />
      }
      <app-goods-waterfall [list]="list" [readsOn]="showRefresher()" />
    </ion-content>
  `,
  styleUrl: '../list.scss',
})
export class LocalityPage {
  private readonly goods = inject(GoodsService);

  readonly cityCode = input.required<string>();
  /** Whether the host shows this list at present. */
  readonly showRefresher = input(false);

  protected readonly list = new GoodsList((query) => this.goods.localityPage({ ...query, cityCode: this.cityCode() }));

  constructor() {
    effect(() => {
      this.cityCode();
      untracked(() => this.list.reset());
    });
  }
}
