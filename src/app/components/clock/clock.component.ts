import { Component } from '@angular/core';

/** A clock face that fills its container. Its hands start at twelve, whatever the time. */
@Component({
  selector: 'clock',
  template: `
    <svg viewBox="-50 -50 100 100" aria-hidden="true">
      <circle class="disc" r="49" />
      @for (minute of minutes; track minute) {
        <line class="mark" y1="-44" y2="-47" [class.bright]="minute % 5 === 0" [style.rotate.deg]="6 * minute" />
      }
      <rect x="23" y="-4" width="8" height="7.5" />
      <text x="27" y="1.6">00</text>
      @for (hand of hands; track hand) {
        <g [class]="hand">
          <line y2="-40" />
          <circle r="2" />
        </g>
      }
    </svg>
  `,
  styleUrl: './clock.component.scss',
})
export class ClockComponent {
  protected readonly minutes = Array.from({ length: 60 }, (_, minute) => minute);
  protected readonly hands = ['hour', 'minute', 'second'];
}
