/*
 * Turns a rating into a count of lit stars, from which both the icons' colour and the spoken label
 * are taken. The list of places is shared with the row in which stars are chosen.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { star } from 'ionicons/icons';

export const STARS = [1, 2, 3, 4, 5];

/** A rating as five stars, as large as the host's font. Every started star is lit. */
@Component({
  selector: 'stars',
  imports: [IonIcon],
  template: `
    @for (place of stars; track place) {
      <ion-icon [icon]="star" [class.lit]="place <= lit()" aria-hidden="true" />
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      justify-content: center;
      gap: 0.125em;
      color: var(--velko-star-off);
    }

    .lit {
      color: var(--velko-star);
    }
  `,
  host: { role: 'img', '[attr.aria-label]': 'lit() + "星"' },
})
export class StarsComponent {
  readonly value = input<number | string | null>();

  protected readonly star = star;
  protected readonly stars = STARS;
  /**
   * A place counts once the rating exceeds the place before it: 3.2 is above 0, 1, 2 and 3, so
   * four are lit. Text that is no number becomes NaN, which exceeds nothing.
   */
  protected readonly lit = computed(() => STARS.filter((place) => Number(this.value()) > place - 1).length);
}
