import { Component, inject } from '@angular/core';
import { GoodsForm } from '@/pages/common/goods/edit/goods-form';
import type { GoodsInfo } from '@/records/goods';
import { Confirm } from '@/shared/confirm';
import { Drafts } from '@/shared/drafts/drafts';
import { GoodsWaterfallComponent } from '../../goods-list/goods-waterfall.component';
import { OwnGoods } from './own-goods';

/** The goods that the user has published, to edit and delete. */
@Component({
  selector: 'mine-my',
  imports: [GoodsWaterfallComponent],
  template: `
    <app-goods-waterfall [list]="list" [readsOn]="showRefresher()" [own]="true" (remove)="deleteConfirm($event)" />
  `,
  styleUrl: './own-goods.scss',
})
export default class MyPage extends OwnGoods {
  private readonly confirm = new Confirm();
  private readonly drafts = inject(Drafts);

  protected readonly source = 'loadMyPage';

  protected async deleteConfirm({ id }: GoodsInfo): Promise<void> {
    const isDeleted = await this.confirm.run(this.goods.deleteGoods({ id }), {
      message: '是否确认删除?',
      success: null,
    });
    if (!isDeleted) return;
    this.list.remove((goods) => goods.id === id);
    // A new goods that was saved for its staff may still be open for writing, and could never be published.
    const form = this.drafts.find(GoodsForm, (form) => form.id() === id);
    if (form) this.drafts.drop(form);
  }
}
