import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { eyeOffOutline, eyeOutline } from 'ionicons/icons';
import { TextModelDirective } from '@/shared/text-model.directive';

/** A password with an eye beside it. Fields that share `shown` are revealed together. */
@Component({
  selector: 'app-password-field',
  imports: [IonIcon, TextModelDirective],
  host: { class: 'field' },
  template: `
    <input
      autocapitalize="off"
      spellcheck="false"
      [type]="shown() ? 'text' : 'password'"
      [autocomplete]="autocomplete()"
      [attr.aria-label]="label()"
      [placeholder]="hint()"
      [(appText)]="text"
    />
    <button
      type="button"
      class="icon-button"
      [attr.aria-label]="shown() ? '隐藏密码' : '显示密码'"
      (click)="shown.set(!shown())"
    >
      <ion-icon [icon]="shown() ? icons.eyeOffOutline : icons.eyeOutline" aria-hidden="true" />
    </button>
  `,
  styles: `
    :host {
      padding-right: var(--velko-space-1);
    }

    .icon-button {
      color: var(--velko-text-3);
      font-size: 20px;
    }
  `,
})
export class PasswordFieldComponent {
  readonly text = model.required<string>();
  readonly shown = model.required<boolean>();
  readonly label = input.required<string>();
  readonly hint = input.required<string>();
  readonly autocomplete = input<'new-password' | 'current-password'>('new-password');

  protected readonly icons = { eyeOffOutline, eyeOutline };
}
