import { Component, booleanAttribute, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';

/** The frame of every account page: title, way out, and a column that stays readable on a wide screen. */
@Component({
  selector: 'app-account-page',
  imports: [IonContent, PageHeaderComponent],
  // As an inner "ion-page" it slides in whole, with its header.
  host: { class: 'ion-page' },
  template: `
    <app-page-header [class.bare]="!heading() && !themed()" [heading]="heading()" [themed]="themed()" [leave]="leave()">
      <ng-content select=".menu" ngProjectAs=".menu" />
      <ng-content select=".header-action" />
    </app-page-header>
    <ion-content>
      <div class="column"><ng-content /></div>
    </ion-content>
    <ng-content select=".page-footer" />
  `,
  styles: `
    .bare {
      border-bottom: 0;
      background: var(--ion-background-color);
    }

    ion-content {
      --padding-start: var(--ion-safe-area-left);
      --padding-end: var(--ion-safe-area-right);
    }

    .column {
      display: flex;
      flex-direction: column;
      max-width: var(--velko-column);
      min-height: 100%;
      margin-inline: auto;
      padding: 0 var(--velko-gutter) calc(var(--ion-safe-area-bottom, 0px) + var(--velko-space-5));
    }
  `,
})
export class AccountPageComponent {
  /** Without one there is no title bar, only the way out. */
  readonly heading = input('');
  readonly themed = input(false, { transform: booleanAttribute });
  readonly leave = input<() => void>();
}
