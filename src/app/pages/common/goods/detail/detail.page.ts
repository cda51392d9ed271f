import { Component, input, linkedSignal } from '@angular/core';
import { GoodsViewComponent } from './goods-view.component';

/** One goods over the whole screen. A later query that names none leaves the one that is shown. */
@Component({
  selector: 'app-goods-detail',
  imports: [GoodsViewComponent],
  template: `<goods-view [goodsId]="goodsId()" />`,
})
export default class DetailPage {
  readonly data = input<{ id?: string }>({});

  protected readonly goodsId = linkedSignal<string | undefined, string | undefined>({
    source: () => this.data().id,
    computation: (id, held) => id || held?.value,
  });
}
