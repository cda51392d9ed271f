import { Component } from '@angular/core';

/** A sample row of page links. They lead nowhere: the app's lists load more as they scroll. */
@Component({
  selector: 'my-pagination',
  template: `
    <nav class="tab modal-3">
      @for (label of labels; track label) {
        <a class="item" href="#" [class.selected]="label === 1" (click)="$event.preventDefault()">{{ label }}</a>
      }
    </nav>
  `,
  host: { style: 'display: block' },
})
export class PaginationComponent {
  protected readonly labels = ['«', 1, 2, 3, 4, 5, 6, 7, 8, 9, '»'];
}
