import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** A control in a chat's header, its icon above a short word: <button type="button" [chatAction]="icon">评价</button> */
@Component({
  selector: 'button[chatAction]',
  imports: [IonIcon],
  template: `
    @if (chatAction()) {
      <ion-icon [icon]="chatAction()" aria-hidden="true" />
    }
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      place-content: center;
      place-items: center;
      gap: 1px;
      min-width: 48px;
      height: var(--velko-touch);
      padding: 0;
      color: var(--velko-theme-ink);
      font: var(--velko-font-caption);
    }

    ion-icon {
      font-size: 24px;
    }
  `,
})
export class ChatActionComponent {
  readonly chatAction = input('');
}
