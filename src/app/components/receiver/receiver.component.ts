/*
 * Shows the name, phone number and address from an order, with the address as plain text or, if
 * copying is allowed, as a button. A tap on that button puts the address built by the shared mall
 * helper on the clipboard and confirms it with a toast.
 */
import { Component, booleanAttribute, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { copyOutline, locationOutline } from 'ionicons/icons';
import { getFullAddress, type OrderAttr } from '@/records/mall';
import { Utils } from '@/services/utils/utils';

/** Who receives a parcel, and where. */
@Component({
  selector: 'app-receiver',
  imports: [IonIcon],
  template: `
    @let to = receipt();
    <ion-icon [icon]="icons.locationOutline" aria-hidden="true" />
    <div>
      <b>{{ to.receiptName }} {{ to.receiptMobile }}</b>
      @if (copyable()) {
        <button type="button" title="复制地址" (click)="copy()">
          {{ to.receiptAddress }}{{ to.receiptDetailAddress }}
          <ion-icon [icon]="icons.copyOutline" aria-hidden="true" />
        </button>
      } @else {
        <p>{{ to.receiptAddress }}{{ to.receiptDetailAddress }}</p>
      }
    </div>
  `,
  styleUrl: './receiver.component.scss',
})
export class ReceiverComponent {
  private readonly utils = inject(Utils);

  /**
   * Fields may be missing, as in an order that is still loading; the template then shows nothing
   * in their place.
   */
  readonly receipt = input.required<Partial<OrderAttr>>();
  /** A tap on the address copies all of it. */
  readonly copyable = input(false, { transform: booleanAttribute });

  /**
   * The template can reach the imported icons through a member of the class alone.
   */
  protected readonly icons = { copyOutline, locationOutline };

  protected copy(): void {
    Utils.copyToClipboard(getFullAddress(this.receipt()));
    this.utils.showToast('已复制至剪贴板');
  }
}
