/*
 * Draws decorative SVG waves along the bottom edge of the nearest positioned ancestor, hidden from
 * screen readers and transparent to taps. CSS does the moving, and only for users who haven't
 * asked for reduced motion.
 */
import { Component } from '@angular/core';

/** Three waves that drift over the foot of a picture. */
@Component({
  selector: 'app-waves',
  host: { 'aria-hidden': 'true' },
  template: `
    @for (wave of waves; track wave) {
      <svg viewBox="0 0 4 1" preserveAspectRatio="none"><path d="M0 .3q.5-.6 1 0t1 0 1 0 1 0V1H0" /></svg>
    }
  `,
  styles: `
    :host {
      position: absolute;
      inset: auto 0 0;
      height: 46px;
      overflow: hidden;
      pointer-events: none;
    }

    // Two waves long, so that it can start again unseen after the length of one.
    svg {
      position: absolute;
      bottom: 0;
      left: 0;
      width: 200%;
      height: 100%;
      fill: var(--ion-background-color);
      opacity: 0.2;

      @media (prefers-reduced-motion: no-preference) {
        animation: drift 14s linear infinite;
      }

      &:nth-child(2) {
        height: 88%;
        animation-duration: 10s;
        animation-direction: reverse;
      }

      &:nth-child(3) {
        height: 76%;
        animation-duration: 7s;
      }
    }

    @keyframes drift {
      to {
        transform: translateX(-50%);
      }
    }
  `,
})
export class WavesComponent {
  /**
   * The values serve only as `track` keys; their number matters, since the `nth-child` rules set
   * height and speed for the second and third wave.
   */
  protected readonly waves = [1, 2, 3];
}
