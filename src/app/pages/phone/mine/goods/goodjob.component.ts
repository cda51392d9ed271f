import { Component } from '@angular/core';
import { GoodsWaterfallComponent } from '../../goods-list/goods-waterfall.component';
import { OwnGoods } from './own-goods';

/** The goods that the user has liked. */
@Component({
  selector: 'mine-goodjob',
  imports: [GoodsWaterfallComponent],
  template: '<app-goods-waterfall [list]="list" [readsOn]="showRefresher()" />',
  styleUrl: './own-goods.scss',
})
export default class GoodjobPage extends OwnGoods {
  protected readonly source = 'loadMyGoodjobPage';
}
