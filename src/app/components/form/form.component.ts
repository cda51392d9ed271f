import { Component, ElementRef, ViewEncapsulation, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { onScreen } from '@/shared/screen/on-screen';

/** A column of fields, with an `h1` and `h2`s if need be, and its main button. The enter key acts as that button. */
@Component({
  selector: 'app-form',
  imports: [IonButton],
  template: `
    <form (submit)="$event.preventDefault(); submitted.emit()">
      <ng-content />
      <footer>
        <ion-button type="submit" expand="block">{{ button() }}</ion-button>
        @if (tips()) {
          <p class="advice">{{ tips() }}</p>
        }
      </footer>
    </form>
  `,
  styleUrl: './form.component.scss',
  // The styles are for the projected fields.
  encapsulation: ViewEncapsulation.None,
})
export class FormComponent {
  readonly button = input.required<string>();
  /** A line beneath the button. */
  readonly tips = input('');
  readonly submitted = output();

  constructor() {
    const form = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const fields = () => [...form.querySelectorAll<HTMLInputElement>(':read-write')];
    onScreen({ engages: () => true, loses: () => fields().some(({ value }) => value) });
  }
}
