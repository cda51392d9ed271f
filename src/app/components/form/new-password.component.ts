import { Component, input, model } from '@angular/core';
import { PasswordFieldComponent } from './password-field.component';

/** A new password, typed twice. Either eye shows or hides both. */
@Component({
  selector: 'app-new-password',
  imports: [PasswordFieldComponent],
  host: { style: 'display: contents' },
  template: `
    <app-password-field label="新密码" hint="点击输入" [(text)]="password" [(shown)]="shown" />
    <app-password-field label="确认密码" hint="请再次确认密码" [(text)]="again" [(shown)]="shown" />
    @if (hasAdvice()) {
      <p class="advice">建议:密码长度为8-16个字符,不能使用中文、空格, 至少含数字/字母/符号2种组合</p>
    }
  `,
})
export class NewPasswordComponent {
  readonly password = model.required<string>();
  readonly again = model.required<string>();
  readonly shown = model(false);
  readonly hasAdvice = input(true);
}
