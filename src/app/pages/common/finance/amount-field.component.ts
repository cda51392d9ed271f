import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircle } from 'ionicons/icons';
import { numberOf } from '@/basics/number-text';
import { TextModelDirective } from '@/shared/text-model.directive';

/** A sum that a tap puts into the field. */
export interface QuickAmount {
  text: string;
  amount: number;
}

/** The one large field for a sum of yuan, with a few ready sums beneath. */
@Component({
  selector: 'app-amount-field',
  imports: [IonIcon, TextModelDirective],
  templateUrl: './amount-field.component.html',
  styleUrl: './amount-field.component.scss',
})
export class AmountFieldComponent {
  readonly amount = model.required<string>();
  readonly label = input.required<string>();
  readonly hint = input.required<string>();
  readonly choices = input.required<QuickAmount[]>();

  protected readonly clearIcon = closeCircle;

  /**
   * Leaves the focus of a first tap to its end. Earlier, Safari drops the selection again, and what is typed goes beside
   * the old sum.
   */
  protected delayFocus(press: Event, field: HTMLInputElement): void {
    if (document.activeElement === field) return;
    press.preventDefault();
    // Whoever marks the old sum with a mouse may let go beside the field.
    addEventListener('mouseup', () => field.focus(), { once: true });
  }

  protected selectMoney({ amount }: QuickAmount): void {
    this.amount.set(String(amount));
  }

  protected isSelected({ amount }: QuickAmount): boolean {
    return amount > 0 && amount === numberOf(this.amount());
  }
}
