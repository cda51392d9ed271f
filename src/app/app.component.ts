import { Component, computed, inject, signal } from '@angular/core';
import { NavigationEnd, Router, type ActivatedRouteSnapshot } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { Platform } from '@ionic/angular/platform';
import { first } from 'rxjs';
import { reloadBrokenMedia } from './services/core/broken-media';
import { getCurrentOS } from './services/core/device';
import { forgetMissingCode, isCodeMissing } from './services/core/missing-code';
import { NativeService } from './services/native/native.service';
import { NetService } from './services/net/net.service';
import { Overlays } from './services/core/overlays';
import { PushService } from './services/push/push.service';
import { UserService } from './services/login/user.service';
import { Utils } from './services/utils/utils';
import { PageLinks } from './services/core/page-link';
import { guardSecondTaps } from './services/core/second-taps';

const REPLAY_AFTER_RESUME_MS = 400;
const OFFLINE_TOAST_MS = 1000;
const KIT_DELAY_MS = 2000;

const asksForGoBack = ({ firstChild, data }: ActivatedRouteSnapshot): boolean =>
  firstChild ? asksForGoBack(firstChild) : !!data['goBack'];

/** The frame around every page. It ties the app to the life of the device. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet],
  templateUrl: './app.component.html',
})
export class AppComponent {
  private readonly platform = inject(Platform);
  private readonly router = inject(Router);
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  private readonly net = inject(NetService);
  private readonly overlays = inject(Overlays);
  private readonly push = inject(PushService);
  protected readonly users = inject(UserService);
  private readonly utils = inject(Utils);

  protected readonly showsGoBack = signal(false);
  /** Until the first page shows, the start picture of `index.html` stands in its place. */
  protected readonly hasPage = signal(false);
  protected readonly isPhoneLayout = !getCurrentOS().isTablet;
  /** While a page or an overlay is on its way. */
  protected readonly isWaiting = computed(() => !!this.router.currentNavigation() || this.overlays.arriving() > 0);
  protected readonly isCodeMissing = isCodeMissing;
  protected readonly forgetMissingCode = forgetMissingCode;

  constructor() {
    // Whose app has started isn't told that it can't be opened.
    document.querySelector('#start-logo text')?.remove();
    this.router.events.subscribe((event) => {
      if (event instanceof NavigationEnd) this.showsGoBack.set(asksForGoBack(this.router.routerState.snapshot.root));
    });
    this.router.events
      .pipe(first((event) => event instanceof NavigationEnd))
      .subscribe(({ urlAfterRedirects }) => this.afterFirstPage(urlAfterRedirects));
    // Only a tablet picks a colour, and a reload may bring it to any page.
    if (!this.isPhoneLayout) void import('./services/core/theme-color').then((theme) => theme.applyThemeColor());
    void this.initializeApp();
  }

  protected goBack(): Promise<void> {
    return this.links.back();
  }

  protected removeStartLogo(): void {
    document.getElementById('start-logo')?.remove();
    this.hasPage.set(true);
  }

  protected reload(): void {
    location.reload();
  }

  private async initializeApp(): Promise<void> {
    await this.platform.ready();
    this.addEventListener();
    this.backButtonEvent();
    this.push.loadPushMessage();
  }

  private addEventListener(): void {
    guardSecondTaps();
    document.addEventListener('click', () => this.native.prepareRingtone(), { once: true, capture: true });
    this.platform.resume.subscribe(() => {
      console.log('进入，前台展示');
      this.native.setBackgroundRunning({ flag: 'NO' });
      setTimeout(() => this.push.loadPushMessage(), REPLAY_AFTER_RESUME_MS);
      this.net.reconnect();
    });
    this.platform.pause.subscribe(() => {
      console.log('退出，后台运行');
      this.native.setBackgroundRunning({ flag: 'YES' });
    });
    this.push.lineOpened.subscribe(reloadBrokenMedia);
    window.addEventListener('offline', () => this.utils.showToast('哎呀，网络断开了...', 'top', OFFLINE_TOAST_MS));
  }

  private backButtonEvent(): void {
    this.platform.backButton.subscribe(() => this.utils.exitAppConfirm());
  }

  private afterFirstPage(url: string): void {
    // The page's own code goes first.
    setTimeout(() => this.overlays.loadKit().catch(console.warn), KIT_DELAY_MS);
    // Push starts with a confirmed login, and a reload on a page without a guard would never confirm it.
    if (!/^\/(login|splash)/.test(url)) this.users.confirmLogin({ inBackground: true }).subscribe();
  }
}
