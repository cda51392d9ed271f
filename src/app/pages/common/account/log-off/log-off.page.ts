import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { personRemoveOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import type { LogOffRequest } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { Logout } from '@/shared/user/logout';

/** The server goes by the token, but expects these fields. */
const EMPTY_FORM: LogOffRequest = { userId: '', code: '', pwd: '', pwd2: '', times: 0, timeInfo: '' };

/** Deletes the account for good. */
@Component({
  selector: 'app-log-off',
  imports: [AccountPageComponent, IonButton, IonIcon],
  template: `
    <app-account-page heading="账号注销">
      <div class="warning">
        <ion-icon [icon]="icon" aria-hidden="true" />
        <h2>账号注销将清空全部数据，<br />您确认吗？</h2>
        <p>提示: 账号还有余额时，会先告诉您需提现多少。</p>
      </div>
      <ion-button expand="block" [disabled]="logout.busy()" (click)="postConfirm()">确认注销</ion-button>
    </app-account-page>
  `,
  styleUrl: './log-off.page.scss',
})
export default class LogOffPage {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  protected readonly logout = new Logout();

  protected readonly icon = personRemoveOutline;

  protected async postConfirm(): Promise<void> {
    const texts = { header: '注销确认', message: '您确认注销账号吗？', success: null, refusalHeader: '提示' };
    if (!(await this.confirm.run(this.users.logoff(EMPTY_FORM), texts))) return;
    await this.logout.run('/login');
    // Only now: the way to the login page closes every alert.
    this.utils.showAlert('提示', '账号注销成功');
  }
}
