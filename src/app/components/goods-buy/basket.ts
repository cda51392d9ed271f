import { computed, inject, linkedSignal, type Signal } from '@angular/core';
import type { GoodsSku } from '@/records/goods';
import type { OrderSku } from '@/records/mall';
import { GoodsService } from '@/services/api/goods.service';
import { Reading } from '@/shared/reading';

const MOST_PIECES = 9999;

/** The sale items of one product, and how many of each the buyer wants. Another id begins another basket. */
export class Basket {
  private readonly goodsService = inject(GoodsService);
  private readonly quantities = linkedSignal<string, Record<string, number | undefined>>({
    source: () => this.goodsId(),
    computation: () => ({}),
  });

  /** The items as they were before the latest refusal. */
  private readonly seen = linkedSignal<string, readonly GoodsSku[]>({
    source: () => this.goodsId(),
    computation: () => [],
  });

  readonly read = new Reading((spuId) => this.goodsService.loadGoodsSku({ spuId }), { about: () => this.goodsId() });
  readonly skuList = computed(() => this.read.value() ?? []);
  readonly lines = computed(() =>
    this.skuList()
      .map((sku) => lineOf(sku, this.quantityOf(sku)))
      .filter(({ num }) => num),
  );
  /** In yuan, but summed in fen: three times 19.9 would come to 59.699…. */
  readonly totalMoney = computed(
    () => this.lines().reduce((fen, { price, num }) => fen + Math.round(price * 100) * num, 0) / 100,
  );

  constructor(private readonly goodsId: Signal<string>) {}

  quantityOf({ id }: GoodsSku): number {
    return this.quantities()[id] ?? 0;
  }

  /** Reads the items anew, for the server has refused what the buyer has seen of them. */
  async refresh(): Promise<void> {
    const seen = this.skuList();
    if (await this.read.reload()) this.seen.set(seen);
  }

  /** What the item cost before the refusal, if that has changed. */
  formerPrice({ id, price }: GoodsSku): number | undefined {
    const former = this.seen().find((sku) => sku.id === id)?.price;
    return former === price ? undefined : former;
  }

  /** One piece of the first item, unless some are chosen already. */
  presetFirst(): void {
    const first = this.skuList().at(0);
    if (first && !this.quantityOf(first)) this.setQuantity(first, 1);
  }

  addUnit(sku: GoodsSku, step: 1 | -1): void {
    this.setQuantity(sku, this.quantityOf(sku) + step);
  }

  /** Takes nothing but digits. Answers what the field has to show. */
  type(sku: GoodsSku, text: string): string {
    if (/^\d*$/.test(text)) this.setQuantity(sku, Number(text));
    return String(this.quantityOf(sku) || '');
  }

  private setQuantity({ id }: GoodsSku, quantity: number): void {
    this.quantities.update((all) => ({ ...all, [id]: Math.min(Math.max(quantity, 0), MOST_PIECES) }));
  }
}

function lineOf({ id, spuId, skuNo, name, subtitle, url, price }: GoodsSku, num: number): OrderSku {
  return { spuId, skuId: id, skuNo, skuName: name, skuSpecs: subtitle, skuImage: url, num, price: price || 0 };
}
