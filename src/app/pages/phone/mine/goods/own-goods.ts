import { Directive, inject, input, type OnInit } from '@angular/core';
import { GoodsService } from '@/services/api/goods.service';
import { GoodsList } from '../../goods-list/goods-list';

/** What the three lists of the own page have in common. Each loads once, and again when the page asks. */
@Directive()
export abstract class OwnGoods implements OnInit {
  protected readonly goods = inject(GoodsService);
  protected abstract readonly source: 'loadMyPage' | 'loadMyFavoritesPage' | 'loadMyGoodjobPage';

  /** Whether the own page shows this list at present. At its own address it has only its first page. */
  readonly showRefresher = input(false);

  readonly list = new GoodsList((query) => this.goods[this.source]({ ...query, title: '' }));

  ngOnInit(): void {
    this.list.reset();
  }
}
