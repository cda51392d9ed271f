import { computed, inject, signal } from '@angular/core';
import type { GoodsInfo } from '@/records/goods';
import { receiptOf } from '@/records/mall';
import type { UserAddress } from '@/records/user';
import { MallService } from '@/services/api/mall.service';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';
import { Payment, withAmount } from '@/shared/payment';
import { Basket } from './basket';

/** Makes an order of a basket and an address, and has it paid. */
export class Checkout {
  private readonly mall = inject(MallService);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly addressRead = new LatestRead();
  private readonly payment = new Payment({
    onPaid: ({ id }) => {
      // Said here, because the buyer may have left the screen while the payment app was open.
      this.utils.showToast('购买成功');
      this.onPaid(id);
    },
  });

  readonly basket = new Basket();
  readonly address = signal<UserAddress | undefined>(undefined);
  readonly receipt = computed(() => {
    const address = this.address();
    return address && receiptOf(address);
  });
  readonly busy = this.payment.busy;

  constructor(private readonly onPaid: (orderId: string) => void) {}

  async loadDefaultAddress(): Promise<void> {
    const answer = await this.addressRead.run(this.users.loadAddress({ kinds: '1' }));
    this.address.update((chosenSince) => chosenSince ?? answer?.data.findLast(({ kinds }) => kinds === '1'));
  }

  async postBuyGoods({ id, title }: Pick<GoodsInfo, 'id' | 'title'>): Promise<void> {
    const [orderAttr, skuList, price] = [this.receipt(), this.basket.lines(), this.basket.totalMoney()];
    if (!orderAttr) return this.utils.showToast('请确认送货地址');
    if (!skuList.length) return this.utils.showToast('请先购买商品');
    if (!price) return this.utils.showToast('请确认数量');
    const order = this.mall.buyGoods({ goodsId: id, title, price, skuList, orderAttr });
    await this.payment.start({ kind: 'BG', productId: id, order: withAmount(order, price) });
  }
}
