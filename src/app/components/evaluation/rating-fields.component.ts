import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { star } from 'ionicons/icons';
import { STARS } from '@/components/stars/stars.component';

/** The two rows of every evaluation: whether the question was solved, and its stars. */
@Component({
  selector: 'app-rating-fields',
  imports: [IonIcon, IonToggle],
  template: `
    <ion-toggle justify="space-between" [checked]="solved()" (ionChange)="solved.set($event.detail.checked)">
      是否解决
    </ion-toggle>
    <div class="flex" role="group" [attr.aria-label]="starsLabel()">
      <span>{{ starsLabel() }}</span>
      @for (n of places; track n) {
        <button type="button" [attr.aria-label]="n + '星'" [attr.aria-pressed]="n <= stars()" (click)="stars.set(n)">
          <ion-icon [icon]="star" aria-hidden="true" />
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }

    ion-toggle {
      width: 100%;
      min-height: var(--velko-touch);
    }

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
export class RatingFieldsComponent {
  readonly solved = model.required<boolean>();
  readonly stars = model.required<number>();
  readonly starsLabel = input('五星评分');

  protected readonly star = star;
  protected readonly places = STARS;
}
