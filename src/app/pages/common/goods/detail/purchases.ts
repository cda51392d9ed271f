import { computed, inject, signal } from '@angular/core';
import type { GoodsDemand, GoodsInfo } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import type { Answer } from '@/services/core/http.service';
import { Confirm } from '@/shared/confirm';
import { LatestRead } from '@/shared/lists/latest-read';

type Kind = GoodsDemand['kinds'];

/** What the user has paid for on a service: its whole video, and its fixed price. */
export class Purchases {
  private readonly api = inject(GoodsService);
  private readonly confirm = new Confirm();
  private readonly read = new LatestRead();
  private readonly held = signal<readonly Kind[]>([]);

  readonly canPlay = computed(() => !this.goods.pricePlay || this.held().includes('PLAY'));
  readonly canFixed = computed(() => this.held().includes('FIXED'));
  /** Ends when the latest lookup has. */
  lookup = Promise.resolve();

  constructor(private readonly goods: GoodsInfo) {}

  load(): void {
    this.lookup = this.read
      .run(this.api.seekDemandInfo({ goodsId: this.goods.id }))
      .then((answer) => answer?.data?.forEach(({ kinds }) => this.hold(kinds)));
  }

  payPlay(): Promise<void> {
    const { id, pricePlay: agreedPrice } = this.goods;
    return this.pay('PLAY', this.api.payPlay({ id, agreedPrice }), '您确认付费观看吗?');
  }

  payFixed(): Promise<void> {
    const { id, priceFixed: agreedPrice } = this.goods;
    return this.pay('FIXED', this.api.payFixed({ id, agreedPrice }), '您确认支付一口价吗?');
  }

  private async pay(kind: Kind, payment: Answer, message: string): Promise<void> {
    if (await this.confirm.run(payment, { message, success: '支付成功' })) this.hold(kind);
  }

  private hold(kind: Kind): void {
    this.held.update((held) => [...held, kind]);
  }
}
