import { Component, computed, inject, input, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { plainMobile } from '@/basics/texts';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { Validators } from '@/basics/validators';
import { OneAtATime } from '@/shared/one-at-a-time';
import { onScreen } from '@/shared/screen/on-screen';
import { FORM_IMPORTS } from '../sms/form-imports';
import { SmsGate } from '../sms/sms-gate';

/** Binds a phone number to the account. Afterwards the user is logged in under that number. */
@Component({
  selector: 'app-binding-mobile',
  imports: FORM_IMPORTS,
  templateUrl: './binding-mobile.page.html',
})
export default class BindingMobilePage {
  private readonly globalData = inject(GlobalData);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly submitting = new OneAtATime();
  protected readonly gate = new SmsGate('请输入图形算术值');

  /** `tips` tells why the opener asks for a number. */
  readonly data = input<{ tips?: string }>();

  protected readonly typedMobile = signal('');
  private readonly mobile = computed(() => plainMobile(this.typedMobile()));
  protected readonly code = signal('');

  constructor() {
    onScreen({ shown: () => this.gate.getImgCode() });
  }

  protected sendSMS(): void {
    if (this.insistOnNumber()) void this.gate.sendSMS({ uid: this.mobile() });
  }

  protected submit(): void {
    if (!this.insistOnNumber()) return;
    if (!this.code()) return this.utils.showToast('请输入验证码');
    void this.submitting.run(() => this.bind());
  }

  private insistOnNumber(): boolean {
    const isValid = Validators.isMobileNumber(this.mobile());
    if (!isValid) this.utils.showAlert('提示', '请填写正确的手机号');
    return isValid;
  }

  private async bind(): Promise<void> {
    const answer = await firstValueFrom(this.users.bindingMobile({ mobile: this.mobile(), code: this.code() }));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.utils.showToast('绑定成功', 'middle');
    this.globalData.isFlash = true;
  }
}
