import { computed, inject } from '@angular/core';
import type { GoodsInfo } from '@/records/goods';
import { parseJsonProc, type ShownGoods } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import type { Mark } from '@/shared/goods-marks';
import { GoodsReactions } from '@/shared/goods-reactions';
import { Reading } from '@/shared/reading';
import { Appraisals } from './appraisals';
import { Following } from './following';
import { GoodsAsking } from './goods-asking';
import { Purchases } from './purchases';

/**
 * All that the detail learns about one goods. Each goods gets a visit of its own, so an answer that comes late ends in
 * one that is no longer shown.
 */
export class GoodsVisit {
  private readonly api = inject(GoodsService);
  private readonly reactions = new GoodsReactions();

  readonly goods: ShownGoods;
  readonly purchases: Purchases;
  readonly asking: GoodsAsking;
  readonly appraisals: Appraisals;
  readonly following: Following;
  readonly skus = new Reading(() => this.api.loadGoodsSku({ spuId: this.goods.id }));
  /** The goods as its footer shows it. */
  readonly marked = computed(() => ({ ...this.reactions.marked(this.goods), appraise: this.appraisals.count() }));

  /** `reload` reads the goods anew, which begins another visit. */
  constructor(record: GoodsInfo, reload: () => unknown) {
    this.goods = parseJsonProc(record);
    this.purchases = new Purchases(record);
    this.asking = new GoodsAsking(record, this.purchases, reload);
    this.appraisals = new Appraisals(record);
    this.following = new Following(record.ownerId);
  }

  load(): void {
    const { asking, skus, purchases, appraisals, following } = this;
    for (const reading of [asking.onlineStaff, skus, purchases.held, appraisals.read, following.check])
      void reading.reload();
    this.reactions.load([this.goods]);
  }

  toggle(mark: Mark): Promise<void> {
    return this.reactions.toggle(this.goods, mark);
  }

  share(): Promise<void> {
    return this.reactions.share(this.goods);
  }
}
