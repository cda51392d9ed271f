import { Component, input } from '@angular/core';

/** Stands in place of an empty list: the picture, and below it a text or its content, such as a way out. */
@Component({
  selector: 'app-no-data',
  host: { class: 'no-data' },
  template: `
    <!-- As projected content it is built even while it is not shown, and needs no picture then. -->
    <img loading="lazy" src="assets/img/nodata.svg" [alt]="alt()" />
    @if (text()) {
      <p class="desc">{{ text() }}</p>
    }
    <ng-content />
  `,
})
export class NoDataComponent {
  readonly text = input('');
  /** What the picture says to a screen reader where no text does. */
  readonly alt = input('');
}
