import { Component } from '@angular/core';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';

/** Lies over the board at an address that names no question. */
@Component({
  selector: 'app-no-question',
  imports: [NoDataComponent, PageHeaderComponent],
  template: `
    <app-page-header />
    <app-no-data text="未找到符合条件的记录" />
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      z-index: var(--velko-z-dialog);
      overflow: auto;
      background: var(--ion-background-color);
    }
  `,
})
export class NoQuestionComponent {}
