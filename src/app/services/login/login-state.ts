import { Injectable, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { filter, startWith, switchMap, take, tap } from 'rxjs';
import { PageLinks } from '@/services/core/page-link';
import { GlobalData } from '@/services/core/global-data';
import { HttpService, type LoginRefusal } from '@/services/core/http.service';
import { handOverChoices } from '@/services/core/own-choices';
import { forgetLeftRooms } from '@/services/push/left-rooms';
import { MqttServiceImpl } from '@/services/push/mqtt.service';
import { NativeService } from '@/services/native/native.service';
import { PushService } from '@/services/push/push.service';
import { StateService } from '@/services/core/state.service';
import type { LoginResult } from '@/records/user';
import { looselyEqual } from '@/basics/values';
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
  private readonly router = inject(Router);
  private readonly state = inject(StateService);
  private readonly beganWithLogin = !!this.globalData.userProfile().token;

  constructor() {
    this.http.refusals.subscribe((refusal) => this.endRefusedLogin(refusal));
    window.addEventListener('storage', ({ key }) => {
      // Whoever is setting a new password goes on with that.
      const isFree = !this.router.url.includes('/forget');
      if (key === GlobalData.storageName && isFree) this.followOtherTab();
    });
  }

  setUp({ token, userId, userName, avatar, userType }: Partial<LoginResult>): void {
    if (userId) handOverChoices(userId, userType === GlobalData.USER_TYPE_TEA);
    // Another user's rooms, or those of a backend with fresh data, may have the same names.
    if (token && token !== this.globalData.userProfile().token) forgetLeftRooms();
    this.globalData.updateUserProfile({
      ...(token && { token }),
      ...(userId && { userId }),
      ...(userName && { userName, name: userName }),
      ...(avatar && { avatar }),
      userType: userType ?? null,
    });
    const profile = this.globalData.userProfile();
    if (!profile.userId || !profile.token) return void this.links.goRoot(loginRoute());
    this.globalData.logined = true;
    this.startPush({ userId: profile.userId, token: profile.token });
  }

  tearDown(): void {
    const nobody = { userId: null, token: null, name: null, userName: null, userType: null, avatar: null, state: null };
    this.globalData.updateUserProfile(nobody);
    GlobalData.removeStorageItem(TEA_STATE_KEY);
    this.stopUsingLogin();
  }

  private endRefusedLogin({ token, isAwaited }: LoginRefusal): void {
    if (token && this.followOtherTab()) return;
    if (token) this.tearDown();
    if (!isAwaited) return;
    // A shared link leads there after the login. Any later page may be a former user's.
    const isFirstPage = !this.beganWithLogin && this.router.lastSuccessfulNavigation()?.id === 1;
    if (!token && isFirstPage && !this.isAtLogin()) this.globalData.targetUrl = this.router.url;
    void this.links.goRoot('/login');
  }

  /**
   * Goes on with the login that another tab has stored since: at once if it is the same user's, else by starting again,
   * for this tab would act for both. Answers whether there is one.
   */
  private followOtherTab(): boolean {
    const { userId, token } = this.globalData.userProfile();
    const stored = this.globalData.getStoredProfile();
    if (!userId || !stored.userId || !stored.token || stored.token === token) return false;
    if (!looselyEqual(stored.userId, userId)) {
      location.assign(location.pathname);
      return true;
    }
    this.globalData.renewToken(stored.token);
    if (this.globalData.logined) this.startPush({ userId, token: stored.token });
    return true;
  }

  private isAtLogin(): boolean {
    return this.router.url.startsWith('/login');
  }

  private stopUsingLogin(): void {
    this.globalData.logined = false;
    this.globalData.isFlash = true;
    this.state.forgetBusying();
    this.mqtt.destroyConnection();
    this.native.exitPush({}).subscribe(() => console.log('MQTT 退出成功'));
    this.push.removePushMessageListener();
  }

  /** Waits until the login page has gone: a push may open a room, and the way home would lead out of it again. */
  private startPush(login: { userId: string; token: string }): void {
    const isCurrent = () => login.token === this.globalData.userProfile().token;
    const arrivals = this.router.events.pipe(filter((event) => event instanceof NavigationEnd));
    arrivals
      .pipe(
        startWith(undefined),
        filter(() => !this.isAtLogin()),
        take(1),
        filter(isCurrent),
        tap(() => this.push.addPushMessageListener()),
        switchMap(() => this.native.isMobile()),
        filter(isCurrent),
      )
      .subscribe((isShell) => {
        if (isShell) this.native.initPush(login).subscribe();
        else this.mqtt.init(login);
      });
  }
}
