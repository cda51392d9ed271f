import { Component, booleanAttribute, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonPopover } from '@ionic/angular/ion-popover';
import { createOutline, scanOutline } from 'ionicons/icons';
import { AddressComponent } from '@/components/address/address.component';
import { GoodsEvaComponent } from '@/components/goods-eva/goods-eva.component';
import { ReceiverComponent } from '@/components/receiver/receiver.component';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { ShipmentFormComponent } from '@/components/shipment-form/shipment-form.component';
import { receiptOf } from '@/records/mall';
import type { Sheet } from './order-actions';
import type { OrderDesk } from './order-desk';

const HEADINGS: Partial<Record<Sheet, string>> = { returnAddress: '确认退货地址', appraisal: '发表评价' };

/** What the actions of an `OrderDesk` open. It stands after `ion-content`. */
@Component({
  selector: 'app-order-sheets',
  imports: [
    AddressComponent,
    GoodsEvaComponent,
    IonButton,
    IonIcon,
    IonPopover,
    ReceiverComponent,
    SheetComponent,
    ShipmentFormComponent,
  ],
  templateUrl: './order-sheets.component.html',
  styleUrl: './order-sheets.component.scss',
})
export class OrderSheetsComponent {
  readonly desk = input.required<OrderDesk>();
  /** Adds "扫码登记" to the ways of registering a shipment. */
  readonly withScan = input(false, { transform: booleanAttribute });

  protected readonly headings = HEADINGS;
  protected readonly icons = { createOutline, scanOutline };
  protected readonly receiptOf = receiptOf;
}
