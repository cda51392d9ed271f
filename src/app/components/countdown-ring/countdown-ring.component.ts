import { Component, computed, input } from '@angular/core';

/** The seconds that are left, in a ring that empties. What it holds stands beneath the number. */
@Component({
  selector: 'app-countdown-ring',
  template: `
    <svg viewBox="0 0 136 136" aria-hidden="true">
      <circle class="track" cx="68" cy="68" r="63" />
      @if (percent()) {
        <circle cx="68" cy="68" r="63" pathLength="100" [attr.stroke-dasharray]="percent() + ' 100'" />
      }
    </svg>
    <b class="num" role="timer">{{ seconds() || '' }}</b>
    <ng-content />
  `,
  styleUrl: './countdown-ring.component.scss',
})
export class CountdownRingComponent {
  /** Until it has a value the ring is full and shows no number. */
  readonly seconds = input<number>();
  readonly total = input.required<number>();

  protected readonly percent = computed(() => Math.floor(((this.seconds() ?? this.total()) * 100) / this.total()));
}
