import { computed, inject } from '@angular/core';
import type { GoodsDemand, GoodsInfo } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import type { Answer } from '@/services/core/http.service';
import { Confirm } from '@/shared/confirm';
import { Reading } from '@/shared/reading';

type Kind = GoodsDemand['kinds'];

/** What the user has paid for on a service: its whole video, and its fixed price. */
export class Purchases {
  private readonly api = inject(GoodsService);
  private readonly confirm = new Confirm();

  readonly held = new Reading(() => this.api.seekDemandInfo({ goodsId: this.goods.id }));
  readonly canPlay = computed(() => !this.goods.pricePlay || this.has('PLAY'));
  readonly canFixed = computed(() => this.has('FIXED'));

  constructor(private readonly goods: GoodsInfo) {}

  /** Reads first what isn't known: without it somebody might be asked to pay once more. */
  async areKnown(): Promise<boolean> {
    if (this.held.status() !== 'resolved') await this.held.reload();
    return this.held.status() === 'resolved';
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
    if (!(await this.areKnown()) || this.has(kind)) return;
    const isPaid = await this.confirm.run(payment, { message, success: '支付成功' });
    if (isPaid) this.held.update((held = []) => [...held, { kinds: kind }]);
    // It may be paid although the answer got lost.
    else void this.held.reload();
  }

  private has(kind: Kind): boolean {
    return !!this.held.value()?.some(({ kinds }) => kinds === kind);
  }
}
