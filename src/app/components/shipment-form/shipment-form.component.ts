import { Component, booleanAttribute, inject, input, model, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import type { Shipment } from '@/records/mall';
import { DictService } from '@/services/api/dict.service';
import { Utils } from '@/services/utils/utils';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';

export const NO_SHIPMENT: Shipment = { logisticsCompany: '', logisticsCode: '', waybillCode: '' };

/** The carrier and the waybill of a parcel. The host keeps the entries, which outlive the form, and makes the call. */
@Component({
  selector: 'app-shipment-form',
  imports: [IonButton, IonSelect, IonSelectOption, TextModelDirective],
  templateUrl: './shipment-form.component.html',
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 10px;
      padding: var(--velko-space-2) var(--velko-gutter) 0;

      > ion-button[expand] {
        margin-top: 6px;
      }
    }
  `,
})
export class ShipmentFormComponent {
  private readonly dict = inject(DictService);
  private readonly utils = inject(Utils);

  readonly shipment = model(NO_SHIPMENT);
  /** A buyer's return goes as it stands: it needs no waybill, and the carrier's code isn't looked up. */
  readonly forReturn = input(false, { transform: booleanAttribute });
  /** While the host's call is on its way. */
  readonly busy = input(false);
  readonly submitted = output<Shipment>();

  protected readonly carriers = new Reading(() => this.dict.getData('FREIGHT_LIST'));

  constructor() {
    onScreen({ shown: () => this.carriers.reload() });
  }

  protected change(entries: Partial<Shipment>): void {
    this.shipment.update((shipment) => ({ ...shipment, ...entries }));
  }

  protected submit(): void {
    const shipment = { ...this.shipment(), waybillCode: this.shipment().waybillCode.trim() };
    if (this.forReturn()) return this.submitted.emit(shipment);
    if (!shipment.waybillCode) return this.utils.showToast('请确认运单号');
    const carrier = this.carriers.value()?.findLast(({ dictLabel }) => dictLabel === shipment.logisticsCompany);
    this.submitted.emit({ ...shipment, logisticsCode: carrier?.dictValue ?? '' });
  }
}
