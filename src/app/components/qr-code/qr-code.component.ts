import { Component, computed, input } from '@angular/core';
import { encode } from 'uqr';

/** A text as a QR code with its quiet border, as wide as its host. Black on white under every theme, for the scanners. */
@Component({
  selector: 'app-qr-code',
  host: { style: 'display: block' },
  template: `
    <svg
      role="img"
      display="block"
      shape-rendering="crispEdges"
      [attr.aria-label]="label()"
      [attr.viewBox]="code().box"
    >
      <rect width="100%" height="100%" fill="white" />
      <path fill="black" [attr.d]="code().path" />
    </svg>
  `,
})
export class QrCodeComponent {
  readonly text = input.required<string>();
  readonly label = input('二维码');

  protected readonly code = computed(() => {
    const { data, size } = encode(this.text(), { ecc: 'M', border: 4 });
    const squares = data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')));
    return { box: `0 0 ${size} ${size}`, path: squares.join('') };
  });
}
