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
  /** Whether the latest tap began while the field was in use: it sets the cursor. */
  private isCorrecting = false;

  protected beginTap({ target }: Event): void {
    this.isCorrecting = document.activeElement === target;
  }

  /** At the end of a first tap Safari would drop the selection, and what is typed would go beside the old sum. */
  protected endTap(release: Event, field: HTMLInputElement): void {
    if (this.isCorrecting || document.activeElement !== field) return;
    release.preventDefault();
    // In Firefox a mouse that has moved by a pixel marks less. Had all been selected still, doing so again would keep
    // Chromium's next tap from setting the cursor.
    if (field.selectionEnd! - field.selectionStart! < field.value.length) field.select();
  }

  protected selectMoney({ amount }: QuickAmount): void {
    this.amount.set(String(amount));
  }

  protected isSelected({ amount }: QuickAmount): boolean {
    return amount > 0 && amount === numberOf(this.amount());
  }
}
