import { Component, model } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import type { AddressDraft } from '@/records/user';
import { TextModelDirective } from '@/shared/text-model.directive';
import { regionChoice, withRegion, type Level } from './region-choice';

const PICKERS = [
  { level: 'province', name: '省' },
  { level: 'city', name: '市' },
  { level: 'area', name: '区' },
] as const;

/** The entries of one address. */
@Component({
  selector: 'app-address-form',
  imports: [IonSelect, IonSelectOption, TextModelDirective],
  templateUrl: './address-form.component.html',
  styleUrl: './address-form.component.scss',
})
export class AddressFormComponent {
  readonly draft = model.required<AddressDraft>();

  protected readonly pickers = PICKERS;
  protected readonly regions = regionChoice(this.draft);

  protected change(entries: Partial<AddressDraft>): void {
    this.draft.update((draft) => ({ ...draft, ...entries }));
  }

  protected pick(level: Level, name: string): void {
    this.draft.update((draft) => withRegion(draft, level, name));
  }
}
