import { computed, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type ApiResponse } from '@/records/api-response';
import type { GoodsDemand, GoodsInfo } from '@/records/goods';
import { GoodsService } from '@/services/api/goods.service';
import { Confirm } from '@/shared/confirm';
import { Reading } from '@/shared/reading';
import { Wish } from '@/shared/wish';

type Kind = GoodsDemand['kinds'];
type Price = GoodsInfo['pricePlay'];

/** What the user has paid for on a service: its whole video, and its fixed price. */
export class Purchases {
  private readonly api = inject(GoodsService);
  private readonly confirm = new Confirm();
  private readonly wish = new Wish();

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
    return this.pay('PLAY', this.api.payPlay, this.goods.pricePlay, '您确认付费观看吗?');
  }

  payFixed(): Promise<void> {
    return this.pay('FIXED', this.api.payFixed, this.goods.priceFixed, '您确认支付一口价吗?');
  }

  private async pay(kind: Kind, send: GoodsService['payPlay'], agreedPrice: Price, message: string): Promise<void> {
    if (!(await this.areKnown()) || this.has(kind)) return;
    const options = { words: [kind, agreedPrice], findDone: () => this.findPaid(kind) };
    const payment = this.wish.post(send, { id: this.goods.id, agreedPrice }, options);
    if (await this.confirm.run(payment, { message, success: '支付成功' }))
      this.held.update((held = []) => [...held, { kinds: kind }]);
  }

  private async findPaid(kind: Kind): Promise<ApiResponse | undefined> {
    const answer = await firstValueFrom(this.api.seekDemandInfo({ goodsId: this.goods.id }));
    if (!isOk(answer)) return answer;
    return answer.data.some(({ kinds }) => kinds === kind) ? { code: 200 } : undefined;
  }

  private has(kind: Kind): boolean {
    return !!this.held.value()?.some(({ kinds }) => kinds === kind);
  }
}
