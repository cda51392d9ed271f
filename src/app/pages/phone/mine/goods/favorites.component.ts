import { Component } from '@angular/core';
import { GoodsWaterfallComponent } from '../../goods-list/goods-waterfall.component';
import { OwnGoods } from './own-goods';

/** The goods that the user keeps as favourites. */
@Component({
  selector: 'mine-favorites',
  imports: [GoodsWaterfallComponent],
  template: '<app-goods-waterfall [list]="list" [readsOn]="showRefresher()" />',
  styleUrl: './own-goods.scss',
})
export default class FavoritesPage extends OwnGoods {
  protected readonly source = 'loadMyFavoritesPage';
}
