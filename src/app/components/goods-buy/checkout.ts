import { computed, inject, signal } from '@angular/core';
import { tap } from 'rxjs';
import { isOk, type Data } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { receiptOf } from '@/records/mall';
import { MallService } from '@/services/api/mall.service';
import { Utils } from '@/services/utils/utils';
import { Payment, withAmount } from '@/shared/payment';
import { Wish } from '@/shared/wish';
import { AddressBook } from '../address/address-book';
import { Basket } from './basket';

/** Makes an order of a basket and an address, and has it paid. */
export class Checkout {
  private readonly mall = inject(MallService);
  private readonly utils = inject(Utils);
  private readonly wish = new Wish<Data<string>>();
  readonly payment = new Payment({
    onPaid: ({ id }) => {
      // Said here, because the buyer may have left the screen while the payment app was open.
      this.utils.showToast('购买成功');
      this.onPaid(id);
    },
  });

  readonly basket = new Basket(computed(() => this.goodsId()));
  readonly addresses = new AddressBook();
  /** Which the buyer has chosen in place of the default. It may be changed or deleted since. */
  readonly addressId = signal('');
  readonly receipt = computed(() => {
    const all = this.addresses.addressList();
    const address = all.find(({ id }) => id === this.addressId()) ?? all.findLast(({ kinds }) => kinds === '1');
    return address && receiptOf(address);
  });

  constructor(
    private readonly goodsId: () => string,
    private readonly onPaid: (orderId: string) => void,
  ) {}

  /** For when the order goes out of sight. The buyer finds among her orders one that was made without an answer. */
  forget(): void {
    this.wish.end();
  }

  async postBuyGoods({ id, title }: Pick<GoodsInfo, 'id' | 'title'>): Promise<void> {
    const [orderAttr, skuList, price] = [this.receipt(), this.basket.lines(), this.basket.totalMoney()];
    if (!orderAttr) return this.utils.showToast('请确认送货地址');
    if (!skuList.length) return this.utils.showToast('请先购买商品');
    if (!price) return this.utils.showToast('请确认数量');
    const order = this.wish
      .post(this.mall.buyGoods, { goodsId: id, title, price, skuList, orderAttr })
      .pipe(tap((answer) => isOk(answer) || void this.basket.refresh()));
    await this.payment.start({ kind: 'BG', productId: id, order: withAmount(order, price) });
  }
}
