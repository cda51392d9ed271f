import { Component, input, model } from '@angular/core';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { StarChoiceComponent } from '@/components/stars/star-choice.component';

/** The two rows of every evaluation: whether the question was solved, and its stars. */
@Component({
  selector: 'app-rating-fields',
  imports: [IonToggle, StarChoiceComponent],
  template: `
    @if (isUncounted()) {
      <p class="tips">本次未计时。若没有解决，关闭“是否解决”即不计费。</p>
    }
    <ion-toggle justify="space-between" [checked]="solved()" (ionChange)="solved.set($event.detail.checked)">
      是否解决
    </ion-toggle>
    <app-star-choice [label]="starsLabel()" [(stars)]="stars" />
  `,
  styles: `
    :host {
      display: block;
    }

    ion-toggle {
      width: 100%;
      min-height: var(--velko-touch);
    }
  `,
})
export class RatingFieldsComponent {
  readonly solved = model.required<boolean>();
  readonly stars = model.required<number>();
  readonly starsLabel = input('五星评分');
  /** Whether no second of the lesson was counted, so that it costs nothing if it has solved nothing. */
  readonly isUncounted = input(false);
}
