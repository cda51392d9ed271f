import { computed, inject, signal } from '@angular/core';
import type { GoodsInfo, GoodsSku } from '@/records/goods';
import { parseJsonProc, type ShownGoods } from '@/records/goods-display';
import { GoodsService } from '@/services/api/goods.service';
import { GoodsReactions, type Mark } from '@/shared/goods-reactions';
import { LatestRead } from '@/shared/lists/latest-read';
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
  private readonly skuRead = new LatestRead();

  readonly goods: ShownGoods;
  readonly purchases: Purchases;
  readonly asking: GoodsAsking;
  readonly appraisals: Appraisals;
  readonly following: Following;
  readonly skus = signal<readonly GoodsSku[]>([]);
  /** The goods as its footer shows it. */
  readonly marked = computed(() => ({ ...this.reactions.marked(this.goods), appraise: this.appraisals.count() }));

  constructor(record: GoodsInfo) {
    this.goods = parseJsonProc(record);
    this.purchases = new Purchases(record);
    this.asking = new GoodsAsking(record, this.purchases);
    this.appraisals = new Appraisals(record);
    this.following = new Following(record.ownerId);
  }

  load(): void {
    void this.asking.loadOnlineStaff();
    void this.loadSkus();
    this.purchases.load();
    void this.appraisals.load();
    void this.following.load();
    this.reactions.load([this.goods]);
  }

  toggle(mark: Mark): Promise<void> {
    return this.reactions.toggle(this.goods, mark);
  }

  share(): Promise<void> {
    return this.reactions.share(this.goods);
  }

  private async loadSkus(): Promise<void> {
    const answer = await this.skuRead.run(this.api.loadGoodsSku({ spuId: this.goods.id }));
    if (answer) this.skus.set(answer.data ?? []);
  }
}
