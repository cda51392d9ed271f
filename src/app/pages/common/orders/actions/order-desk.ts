import { inject, signal } from '@angular/core';
import { firstValueFrom, tap } from 'rxjs';
import { entriesOf } from '@/basics/values';
import { NO_SHIPMENT } from '@/components/shipment-form/shipment-form.component';
import { isOk, isSilent } from '@/records/api-response';
import { getFullAddress, type MallOrder, type OrderAttr, type Shipment } from '@/records/mall';
import { MallService } from '@/services/api/mall.service';
import type { Answer } from '@/services/core/http.service';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { OneAtATime } from '@/shared/one-at-a-time';
import { DELETION, type Entries, type OrderAction, type Sheet } from './order-actions';

/** The screen that shows the orders. It is told what the server has agreed to. */
export interface OrderShower {
  changed(id: string, changes: Partial<MallOrder>, moves?: OrderAction['moves']): void;
  deleted(id: string): void;
  /** The server has refused an action or not answered, so the order may be elsewhere than it seems. Answers where. */
  outdated(id: string): Promise<MallOrder | undefined>;
}

interface OpenSheet {
  name: Sheet;
  action: OrderAction;
  order: MallOrder;
  /** Where a return shall go. */
  receiver?: OrderAttr;
}

/** Actions to choose from, beside the button that `event` has hit. */
interface Choice {
  event: Event;
  actions: OrderAction[];
  order: MallOrder;
}

const SILENTLY = { success: null };

/** Carries out the actions of a list or a detail. `app-order-sheets` shows what they open. */
export class OrderDesk {
  private readonly links = inject(PageLinks);
  private readonly mall = inject(MallService);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly sending = new OneAtATime();

  readonly choice = signal<Choice | null>(null);
  readonly sheet = signal<OpenSheet | null>(null);
  /** Stays for the next order: a seller mostly ships with one carrier. */
  readonly deliveryInfo = signal(NO_SHIPMENT);
  readonly returnShipment = signal(NO_SHIPMENT);
  readonly isSending = this.sending.busy;

  constructor(private readonly shower: OrderShower) {}

  async start(action: OrderAction, order: MallOrder): Promise<void> {
    const { confirmed, leadsTo } = action;
    if (leadsTo === 'goods') return void this.links.go('goodsDetail', { id: order.goodsId });
    if (leadsTo === 'waybill') return this.seeDelivery(order);
    if (leadsTo === 'returnShipment') return this.openReturnShipment(action, order);
    if (leadsTo) return this.sheet.set({ name: leadsTo, action, order });

    if (!confirmed || !(await this.confirm.run(this.watched(order.id, confirmed(this.mall, order.id)), SILENTLY)))
      return;
    if (action === DELETION) this.shower.deleted(order.id);
    else this.shower.changed(order.id, { ...action.sets }, action.moves);
  }

  /** The buyer's address goes to the clipboard, to be pasted into the carrier's own app. */
  async openDeliveryForm(menu: OpenSheet): Promise<void> {
    this.sheet.set({ ...menu, name: 'deliveryForm' });
    const { id, orderAttr } = menu.order;
    if (orderAttr) return Utils.copyToClipboard(getFullAddress(orderAttr));
    const answer = await firstValueFrom(this.mall.getOrderAttr({ id }));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.shower.changed(id, { orderAttr: answer.data });
    Utils.copyToClipboard(getFullAddress(answer.data));
  }

  openScan(): void {
    this.utils.showToast('当前设备不支持此操作');
  }

  saveDelivery(sheet: OpenSheet, shipment: Shipment): Promise<void> {
    return this.submit(sheet, { shipment }, shipment);
  }

  postReturnSend(sheet: OpenSheet, shipment: Shipment): Promise<void> {
    return this.submit(sheet, { shipment });
  }

  async selectAddress(sheet: OpenSheet, address: OrderAttr): Promise<void> {
    if (this.isSending()) return;
    this.sheet.set(null);
    await this.submit(sheet, { shipment: NO_SHIPMENT, address });
  }

  private watched(id: string, request: Answer<object>): Answer<object> {
    return request.pipe(tap((answer) => isOk(answer) || void this.follow(id, isSilent(answer))));
  }

  /** A sheet stays after a refusal. After silence its step may have been taken, and then it has nothing more to send. */
  private async follow(id: string, wasSilent: boolean): Promise<void> {
    const order = await this.shower.outdated(id);
    const sheet = this.sheet();
    if (wasSilent && order && sheet?.order.id === id && !sheet.action.when(order)) this.sheet.set(null);
  }

  private seeDelivery({ waybillCode }: MallOrder): void {
    Utils.copyToClipboard(waybillCode ?? '');
    this.utils.showToast('运单号已复制剪贴板,请至相应平台APP查询');
  }

  private async openReturnShipment(action: OrderAction, order: MallOrder): Promise<void> {
    const answer = await this.confirm.run(this.mall.getOrderAfterSales({ id: order.id }), SILENTLY);
    if (!answer) return;
    this.returnShipment.set(entriesOf(answer.data, NO_SHIPMENT));
    this.sheet.set({ name: 'returnShipment', action, order, receiver: answer.data ?? undefined });
  }

  private submit(sheet: OpenSheet, entries: Entries, alsoSets: Partial<MallOrder> = {}): Promise<void> {
    const { action, order } = sheet;
    return this.sending.run(async () => {
      if (!action.submitted) return;
      const answer = await firstValueFrom(this.watched(order.id, action.submitted(this.mall, order.id, entries)));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.shower.changed(order.id, { ...action.sets, ...alsoSets }, action.moves);
      // By now the sheet may be another order's.
      if (this.sheet()?.order.id === order.id) this.sheet.set(null);
    });
  }
}
