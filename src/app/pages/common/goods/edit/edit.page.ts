import { Component, input } from '@angular/core';
import { GoodsEditComponent } from './goods-edit.component';

/** The editor over the whole screen: for the goods that the query names, else for a new one. */
@Component({
  selector: 'app-goods-edit',
  imports: [GoodsEditComponent],
  template: `<goods-edit [goodsId]="data().id" [labelCode]="data().labelCode" />`,
})
export default class GoodsEditPage {
  readonly data = input<{ id?: string; labelCode?: string }>({});
}
