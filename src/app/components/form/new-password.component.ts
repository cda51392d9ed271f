import { Component, model, signal } from '@angular/core';
import { PasswordFieldComponent } from '@/components/password-field/password-field.component';

/** A new password, typed twice. Either eye shows or hides both. */
@Component({
  selector: 'app-new-password',
  imports: [PasswordFieldComponent],
  host: { style: 'display: contents' },
  template: `
    <app-password-field label="密码" hint="点击输入" [(text)]="password" [(shown)]="seePwd" />
    <app-password-field label="确认密码" hint="请再次确认密码" [(text)]="again" [(shown)]="seePwd" />
  `,
})
export class NewPasswordComponent {
  readonly password = model.required<string>();
  readonly again = model.required<string>();

  protected readonly seePwd = signal(false);
}
