import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  chatbubbleEllipsesOutline,
  closeCircleOutline,
  exitOutline,
  helpCircleOutline,
  listOutline,
  repeatOutline,
  settingsOutline,
  walletOutline,
} from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { LiveRooms } from '@/services/push/live-rooms';
import { Utils } from '@/services/utils/utils';
import { Logout } from '@/shared/user/logout';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { PageLinks } from '@/services/core/page-link';

const TO_ASKER = { text: '提问模式', kinds: 'STU', home: 'stuHome' } as const;
const TO_ANSWERER = { text: '答疑模式', kinds: 'TEA', home: 'teaHome' } as const;

/** The tablet's menu behind the gear: money, help and account, the switch of role, and the logout. */
@Component({
  selector: 'app-phone-setting',
  imports: [IonIcon],
  templateUrl: './setting.page.html',
  styleUrl: './setting.page.scss',
})
export default class SettingPage {
  private readonly links = inject(PageLinks);
  private readonly rooms = inject(LiveRooms);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly logout = new Logout();
  protected readonly choosing = new OneAtATime();
  protected readonly exit = new PageExit();

  private readonly login = inject(GlobalData).userProfile;
  private readonly profile = new Reading(() => this.users.getUserProfile('self'));

  /** The login's user type counts until the server has named its own. */
  private readonly otherRole = computed(() => {
    const kinds = this.profile.value()?.kinds ?? this.login().userType;
    return kinds === 'TEA' ? TO_ASKER : TO_ANSWERER;
  });
  protected readonly entries = computed(() => [
    { text: '收费标准', icon: listOutline, run: () => this.links.openInstead('manual') },
    { text: '我的余额', icon: walletOutline, run: () => this.links.openInstead('balance') },
    { text: '问题反馈', icon: chatbubbleEllipsesOutline, run: () => this.links.openInstead('feedback') },
    { text: '使用帮助', icon: helpCircleOutline, run: () => this.links.openInstead('qa') },
    { text: '我的设置', icon: settingsOutline, run: () => this.links.openInstead('settings') },
    { text: this.otherRole().text, icon: repeatOutline, run: () => this.switchUserType() },
    { text: '退出登录', icon: exitOutline, run: () => this.logout.run('/login-pad') },
  ]);

  protected readonly closeIcon = closeCircleOutline;

  constructor() {
    onScreen({ shown: () => this.profile.reload() });
  }

  private async switchUserType(): Promise<void> {
    const { kinds, home } = this.otherRole();
    await this.exit.leave();
    const answer = await firstValueFrom(this.users.updateUserType(kinds));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    // A lesson that has begun meanwhile would end; the way out of it leads to the new home.
    if (!this.rooms.mustStay()) await this.links.goRoot(this.links.address(home));
  }
}
