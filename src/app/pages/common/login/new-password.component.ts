import { Component, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { eyeOffOutline, eyeOutline } from 'ionicons/icons';
import { TextModelDirective } from './text-model.directive';

/** A new password, typed twice. Either eye shows or hides both. */
@Component({
  selector: 'app-new-password',
  imports: [IonIcon, TextModelDirective],
  templateUrl: './new-password.component.html',
  styles: `
    :host {
      display: contents;
    }

    .field {
      padding-right: var(--velko-space-1);
    }

    .icon-button {
      color: var(--velko-text-3);
      font-size: 20px;
    }
  `,
})
export class NewPasswordComponent {
  readonly password = model.required<string>();
  readonly again = model.required<string>();

  protected readonly seePwd = signal(false);

  protected readonly icons = { eyeOffOutline, eyeOutline };
  protected readonly fields = [
    { text: this.password, label: '密码', placeholder: '点击输入' },
    { text: this.again, label: '确认密码', placeholder: '请再次确认密码' },
  ];
}
