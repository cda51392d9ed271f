import { Component, input } from '@angular/core';

/** A sample row of page links. They lead nowhere: the app's lists load more as they scroll. */
@Component({
  selector: 'my-pagination',
  template: `
    <nav [class]="'modal-' + css()">
      @for (label of labels; track label) {
        <a href="#" [attr.aria-current]="label === 1 ? 'page' : null" (click)="$event.preventDefault()">{{ label }}</a>
      }
    </nav>
  `,
  styleUrl: './pagination.component.scss',
})
export class PaginationComponent {
  /** The look, from "1" to "6". */
  readonly css = input('3');

  protected readonly labels = ['«', 1, 2, 3, 4, 5, 6, 7, 8, 9, '»'];
}
