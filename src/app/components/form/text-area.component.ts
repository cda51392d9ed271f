import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircle } from 'ionicons/icons';
import { TextModelDirective } from '@/shared/text-model.directive';

/** A field of several lines, with a button that empties it. */
@Component({
  selector: 'app-text-area',
  imports: [IonIcon, TextModelDirective],
  host: { class: 'field' },
  template: `
    <textarea #area [rows]="rows()" [attr.aria-label]="label()" [placeholder]="hint()" [(appText)]="text"></textarea>
    @if (text()) {
      <button type="button" class="icon-button" aria-label="清空" (click)="text.set(''); area.focus()">
        <ion-icon [icon]="clearIcon" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    /* The text keeps its width when the clear button appears. */
    :host {
      position: relative;
      padding-right: var(--velko-touch);
    }

    .icon-button {
      position: absolute;
      top: 5px;
      right: 0;
      color: var(--velko-text-3);
      font-size: 20px;
    }
  `,
})
export class TextAreaComponent {
  readonly text = model.required<string>();
  readonly label = input.required<string>();
  readonly hint = input('');
  readonly rows = input(3);

  protected readonly clearIcon = closeCircle;
}
