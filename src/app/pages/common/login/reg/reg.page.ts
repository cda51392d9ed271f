import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { firstValueFrom } from 'rxjs';
import { plainMobile } from '@/basics/texts';
import { NewPasswordComponent } from '@/components/form/new-password.component';
import { isOk } from '@/records/api-response';
import type { RegistrationForm } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PageExit } from '@/shared/screen/page-exit';
import { onScreen } from '@/shared/screen/on-screen';
import { Wish } from '@/shared/wish';
import { FORM_IMPORTS } from '../sms/form-imports';
import { SmsGate } from '../sms/sms-gate';
import { codeRequestFault, submitFault, toSpreadCode } from './registration';

/** Opens an account with a name and a password. It doesn't log in. */
@Component({
  selector: 'app-reg',
  imports: [FORM_IMPORTS, NewPasswordComponent],
  templateUrl: './reg.page.html',
})
export default class RegPage {
  private readonly outlet = inject(IonRouterOutlet);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly submitting = new OneAtATime();
  private readonly wish = new Wish();
  private readonly exit = new PageExit();
  protected readonly gate = new SmsGate();

  /** Here `userId` is the phone number and `userName` the name. */
  readonly data = input<{ userId?: string; userName?: string; referralCode?: string }>();

  // Computed first, for the input is set again on the way back from the terms, and the typing has to stay.
  protected readonly nickName = linkedSignal(computed(() => this.data()?.userName ?? ''));
  protected readonly typedMobile = linkedSignal(computed(() => this.data()?.userId ?? ''));
  protected readonly smsCode = signal('');
  protected readonly passwd = signal('');
  protected readonly passwd2 = signal('');
  protected readonly referralCode = linkedSignal(computed(() => this.data()?.referralCode ?? ''));
  private readonly pm = computed<RegistrationForm>(() => ({
    userName: plainMobile(this.typedMobile()),
    passwd: this.passwd(),
    passwd2: this.passwd2(),
    nickName: this.nickName(),
    referralCode: this.referralCode(),
    smsCode: this.smsCode(),
    code: this.gate.answer(),
  }));

  constructor() {
    onScreen({
      shown: () => {
        this.users.clearLogin();
        void this.gate.getImgCode();
      },
    });
  }

  protected sendSMS(): void {
    const fault = codeRequestFault(this.pm());
    if (fault) return this.utils.showToast(fault);
    void this.gate.sendSMS({ uid: this.pm().userName, kinds: 'reg' });
  }

  protected submit(): void {
    const fault = submitFault(this.pm());
    if (fault) return this.utils.showToast(fault);
    void this.submitting.run(() => this.register(this.pm()));
  }

  private async register(form: RegistrationForm): Promise<void> {
    if (form.referralCode) {
      const check = await firstValueFrom(this.users.checkSpreadCode({ spreadCode: toSpreadCode(form.referralCode) }));
      if (!isOk(check)) return this.utils.showAlert('提示', check.msg);
    }
    const answer = await firstValueFrom(this.wish.post(this.users.reg, form));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.utils.showAlert('提示', '注册成功');
    if (this.outlet.canGoBack()) await this.exit.leave();
  }
}
