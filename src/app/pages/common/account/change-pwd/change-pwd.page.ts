import { Component, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { FormComponent } from '@/components/form/form.component';
import { NewPasswordComponent } from '@/components/form/new-password.component';
import { PasswordFieldComponent } from '@/components/form/password-field.component';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Wish } from '@/shared/wish';
import { PageExit } from '@/shared/screen/page-exit';

/** Replaces the password. Only the server judges whether the new one is good enough. */
@Component({
  selector: 'app-change-pwd',
  imports: [AccountPageComponent, FormComponent, NewPasswordComponent, PasswordFieldComponent],
  templateUrl: './change-pwd.page.html',
})
export default class ChangePwdPage {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly userId = inject(GlobalData).userProfile().userId;
  private readonly exit = new PageExit();
  private readonly sending = new OneAtATime();
  private readonly wish = new Wish();

  protected readonly userPwd = signal('');
  protected readonly userPwd2 = signal('');
  protected readonly userPwd3 = signal('');
  protected readonly seePwd = signal(false);

  protected async changePwd(): Promise<void> {
    const pm = { userId: this.userId, userPwd: this.userPwd(), userPwd2: this.userPwd2(), userPwd3: this.userPwd3() };
    if (!pm.userPwd) return this.utils.showToast('请输入原密码');
    if (!pm.userPwd2 || !pm.userPwd3) return this.utils.showToast('请输入新密码');
    if (pm.userPwd2 !== pm.userPwd3) return this.utils.showToast('新密码两次输入不一致');
    await this.sending.run(async () => {
      const answer = await firstValueFrom(this.wish.post(this.users.changePwd, pm));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      await this.exit.leave();
      this.utils.showAlert('提示', '密码修改成功');
    });
  }
}
