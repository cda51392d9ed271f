/*
 * Draws one button for each place and writes the tapped place into a two-way bound number, which
 * in turn decides the buttons' pressed state. The styles colour a star by that state, so screen
 * readers and the eye get the same answer. With 3 stars, the first three buttons are pressed.
 */
import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { star } from 'ionicons/icons';
import { STARS } from './stars.component';

/** A row in which the user gives one to five stars. */
@Component({
  selector: 'app-star-choice',
  imports: [IonIcon],
  host: { class: 'flex', role: 'group', '[attr.aria-label]': 'label()' },
  template: `
    <span>{{ label() }}</span>
    @for (n of places; track n) {
      <button type="button" [attr.aria-label]="n + '星'" [attr.aria-pressed]="n <= stars()" (click)="stars.set(n)">
        <ion-icon [icon]="star" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    span {
      flex: 1 0 auto;
    }

    button {
      display: grid;
      flex: 0 1 34px;
      place-items: center end;
      height: var(--velko-touch);
      padding: 0;
      color: var(--velko-star-off);
      font-size: 24px;
    }

    [aria-pressed='true'] {
      color: var(--velko-star);
    }
  `,
})
export class StarChoiceComponent {
  readonly label = input.required<string>();
  /**
   * The host may start with 0 for no choice yet; a tap can't lead back there.
   */
  readonly stars = model.required<number>();

  protected readonly star = star;
  protected readonly places = STARS;
}
