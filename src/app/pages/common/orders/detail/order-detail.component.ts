import { Component, computed, effect, inject, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { busOutline, copyOutline, timeOutline } from 'ionicons/icons';
import { nameOf } from '@/basics/values';
import { OrderCardComponent } from '@/components/order-card/order-card.component';
import { ReceiverComponent } from '@/components/receiver/receiver.component';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { getOrderStateName, type MallOrder } from '@/records/mall';
import { MallService } from '@/services/api/mall.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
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
    NoDataComponent,
    OrderCardComponent,
    OrderMenuComponent,
    OrderSheetsComponent,
    ReceiverComponent,
    RefresherComponent,
    RelativeTimePipe,
  ],
  templateUrl: './order-detail.component.html',
  styleUrl: './order-detail.component.scss',
})
export class OrderDetailComponent {
  private readonly globalData = inject(GlobalData);
  private readonly mall = inject(MallService);
  private readonly utils = inject(Utils);
  protected readonly desk = new OrderDesk({
    changed: (id, changes) => {
      this.record.update((order) => (order?.id === id ? { ...order, ...changes } : order));
      this.globalData.isFlash = true;
    },
    deleted: () => {
      this.globalData.isFlash = true;
      this.deleted.emit();
    },
    outdated: () => this.record.reload(),
  });

  readonly orderId = input<string>();
  /** Any text chooses the seller's actions. */
  readonly salesman = input<string>();
  readonly deleted = output();

  protected readonly record = new Reading((id) => (id ? this.mall.getOrderInfo({ id }) : undefined), {
    about: this.orderId,
  });
  readonly currentOrder = this.record.value.asReadonly();

  /** Stands in the footer for an order that hasn't come: it can only be deleted. */
  protected readonly unread = computed(() => ({ id: this.orderId() ?? '' }) as MallOrder);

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
    onScreen({ about: this.orderId, read: () => this.record.reload() });
    effect(() => {
      // The router keeps the page when only its query changes.
      this.orderId();
      this.desk.sheet.set(null);
    });
  }

  protected copyToClipboard(waybillCode: string): void {
    Utils.copyToClipboard(waybillCode);
    this.utils.showToast('已复制至剪贴板');
  }
}
