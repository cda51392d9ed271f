import { Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { busOutline, copyOutline, timeOutline } from 'ionicons/icons';
import { nameOf } from '@/basics/values';
import { OrderCardComponent } from '@/components/order-card/order-card.component';
import { ReceiverComponent } from '@/components/receiver/receiver.component';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { getOrderStateName, type MallOrder } from '@/records/mall';
import { MallService } from '@/services/api/mall.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { OrderDesk } from '../actions/order-desk';
import { OrderMenuComponent } from '../actions/order-menu.component';
import { OrderSheetsComponent } from '../actions/order-sheets.component';

const PAY_NAMES = { balance: '余额', wechat: '微信' };

/** An order in full, above the actions of its buyer or its seller. */
@Component({
  selector: 'order-detail',
  imports: [
    IonContent,
    IonIcon,
    LoadStateComponent,
    OrderCardComponent,
    OrderMenuComponent,
    OrderSheetsComponent,
    ReceiverComponent,
    RelativeTimePipe,
  ],
  templateUrl: './order-detail.component.html',
  styleUrl: './order-detail.component.scss',
})
export class OrderDetailComponent {
  private readonly mall = inject(MallService);
  private readonly utils = inject(Utils);
  protected readonly read = new LatestRead();
  protected readonly desk = new OrderDesk({
    changed: (id, changes) =>
      this.currentOrder.update((order) => (order?.id === id ? { ...order, ...changes } : order)),
    deleted: () => this.deleted.emit(),
  });

  readonly orderId = input<string>();
  /** Any text chooses the seller's actions. */
  readonly salesman = input<string>();
  readonly deleted = output();

  readonly currentOrder = signal<MallOrder | undefined>(undefined);

  readonly stateName = computed(() => {
    const order = this.currentOrder();
    return order && getOrderStateName(order);
  });
  protected readonly payName = computed(() => {
    const payType = this.currentOrder()?.payType;
    return payType ? nameOf(PAY_NAMES, payType, '支付宝') : '';
  });

  protected readonly icons = { busOutline, copyOutline, timeOutline };

  constructor() {
    effect(() => {
      this.orderId();
      untracked(() => void this.load());
    });
  }

  /** The router keeps the page when only its query changes, so nothing of an earlier order may stay. */
  protected async load(): Promise<void> {
    const id = this.orderId();
    this.currentOrder.set(undefined);
    this.desk.sheet.set(null);
    if (!id) return this.read.forget();
    const answer = await this.read.run(this.mall.getOrderInfo({ id }));
    if (answer) this.currentOrder.set(answer.data);
  }

  protected copyToClipboard(waybillCode: string): void {
    Utils.copyToClipboard(waybillCode);
    this.utils.showToast('已复制至剪贴板');
  }
}
