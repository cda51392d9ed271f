import { Injectable, inject } from '@angular/core';
import { PageLinks } from '@/services/core/page-link';
import { GlobalData } from '@/services/core/global-data';
import { HttpService } from '@/services/core/http.service';
import { MqttServiceImpl } from '@/services/push/mqtt.service';
import { NativeService } from '@/services/native/native.service';
import { PushService } from '@/services/push/push.service';
import { StateService } from '@/services/core/state.service';
import type { LoginResult, UserProfile } from '@/records/user';
import { looselyEqual, stringToJson } from '@/basics/values';
import { getCurrentOS } from '@/services/core/device';

/** Whether the answerer waits for offers ("1") or rests ("3"). */
export const TEA_STATE_KEY = 'velko_tea_state';

export function loginRoute(): string {
  return getCurrentOS().isTablet ? '/login-pad' : '/login';
}

/** What starts and ends with a login on this device. Pages reach it through `UserService`. */
@Injectable({ providedIn: 'root' })
export class LoginState {
  private readonly globalData = inject(GlobalData);
  private readonly http = inject(HttpService);
  private readonly links = inject(PageLinks);
  private readonly mqtt = inject(MqttServiceImpl);
  private readonly native = inject(NativeService);
  private readonly push = inject(PushService);
  private readonly state = inject(StateService);
  /** Another tab's login, which was found in storage when this tab's own was refused. */
  private newerToken: string | null = null;

  constructor() {
    this.http.refusals.subscribe(() => this.dropRefusedLogin());
    window.addEventListener('storage', ({ key, newValue }) => {
      if (key === GlobalData.storageName) this.followOtherTab(newValue);
    });
  }

  setUp(result: Partial<LoginResult>): void {
    const before = this.globalData.userProfile();
    const token = result.token || before.token;
    const userId = result.userId || before.userId;
    this.globalData.updateUserProfile({
      token,
      userId,
      name: result.userName || before.name,
      userName: result.userName || before.userName,
      avatar: result.avatar || before.avatar,
      userType: result.userType ?? null,
    });
    if (!userId || !token) return void this.links.goRoot(loginRoute());
    this.globalData.logined = true;
    this.newerToken = null;
    this.startPush({ userId, token });
  }

  /** Ends the login that this device holds, unless it is a newer one than the one that led to the login page. */
  clear(): void {
    const { token } = this.globalData.getUserProfile();
    if (token && token !== this.newerToken) this.tearDown();
  }

  tearDown(): void {
    const nobody = { userId: null, token: null, name: null, userName: null, userType: null, avatar: null, state: null };
    this.globalData.updateUserProfile(nobody);
    GlobalData.removeStorageItem(TEA_STATE_KEY);
    this.stopUsingLogin();
  }

  /** Starts again as the account that another tab has logged in: this one would act for both. */
  private followOtherTab(profile: string | null): void {
    const { userId } = this.globalData.userProfile();
    const stored = stringToJson<Partial<UserProfile>>(profile)?.userId;
    if (userId && stored && !looselyEqual(stored, userId)) location.assign(location.pathname);
  }

  private dropRefusedLogin(): void {
    const refused = this.globalData.userProfile().token;
    const stored = this.globalData.getUserProfile(true).token;
    this.newerToken = stored === refused ? null : stored;
    if (this.newerToken) this.stopUsingLogin();
    else if (refused) this.tearDown();
  }

  private stopUsingLogin(): void {
    this.globalData.logined = false;
    this.globalData.isFlash = true;
    this.state.forgetBusying();
    this.mqtt.destroyConnection();
    this.native.exitPush({}).subscribe(() => console.log('MQTT 退出成功'));
    this.push.removePushMessageListener();
  }

  private startPush(login: { userId: string; token: string }): void {
    this.push.addPushMessageListener();
    this.native.isMobile().subscribe((isShell) => {
      if (login.token !== this.globalData.userProfile().token) return;
      if (isShell) this.native.initPush(login).subscribe();
      else this.mqtt.init(login);
    });
  }
}
