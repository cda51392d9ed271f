import { Component, computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { plainMobile } from '@/basics/texts';
import { NewPasswordComponent } from '@/components/form/new-password.component';
import { isOk } from '@/records/api-response';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { Validators } from '@/basics/validators';
import { OneAtATime } from '@/shared/one-at-a-time';
import { onScreen } from '@/shared/screen/on-screen';
import { Wish } from '@/shared/wish';
import { FORM_IMPORTS } from '../sms/form-imports';
import { SmsGate } from '../sms/sms-gate';

/** Sets a new password for whoever holds the account's phone. */
@Component({
  selector: 'app-forget',
  imports: [FORM_IMPORTS, NewPasswordComponent],
  templateUrl: './forget.page.html',
})
export default class ForgetPage {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly submitting = new OneAtATime();
  private readonly wish = new Wish();
  protected readonly gate = new SmsGate();

  protected readonly typedMobile = signal('');
  private readonly userId = computed(() => plainMobile(this.typedMobile()));
  protected readonly code = signal('');
  protected readonly userPwd = signal('');
  protected readonly userPwd2 = signal('');

  constructor() {
    onScreen({ shown: () => this.gate.getImgCode() });
  }

  protected sendSMS(): void {
    if (!Validators.isMobileNumber(this.userId())) return this.utils.showAlert('提示', '请填写正确的登录手机号');
    void this.gate.sendSMS({ uid: this.userId() });
  }

  protected submit(): void {
    if (!this.code()) return this.utils.showToast('请输入验证码');
    if (this.userPwd().length < 6) return this.utils.showToast('请至少输入6位的密码');
    if (this.userPwd() !== this.userPwd2()) return this.utils.showToast('两次密码输入不一致');
    void this.submitting.run(() => this.resetPassword());
  }

  private async resetPassword(): Promise<void> {
    const form = { userId: this.userId(), code: this.code(), userPwd: this.userPwd(), userPwd2: this.userPwd2() };
    const answer = await firstValueFrom(
      this.wish.post(this.users.resetPwd, { ...form, code2: this.gate.answer(), times: 0, timeInfo: '' }),
    );
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.utils.showAlert('提示', '密码重置成功');
  }
}
