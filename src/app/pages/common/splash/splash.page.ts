import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { settingsOutline } from 'ionicons/icons';
import { first, interval, map, mergeMap, startWith, tap, type Observable, type Subscription } from 'rxjs';
import { RoleGuard } from '@/guard/role.guard';
import { GlobalData } from '@/services/core/global-data';
import { NativeService } from '@/services/native/native.service';
import { UserService } from '@/services/login/user.service';
import { PageLinks } from '@/services/core/page-link';
import { onScreen } from '@/shared/screen/on-screen';
import { LOADERS, LoaderComponent } from './loader.component';

const POLL_MS = 500;
const TICKS_PER_LOADER = 100;

/** Shown when the app starts without a network: waits for one, then confirms the stored login. */
@Component({
  selector: 'app-splash',
  imports: [IonIcon, LoaderComponent],
  host: { class: 'whole-window' },
  template: `
    <app-loader [no]="no()" />
    <h1 aria-live="polite">{{ isOffline() ? '等待网络连接...' : '自动登录中...' }}</h1>
    @if (isOffline()) {
      <button type="button" (click)="setNetwork()">
        <ion-icon [icon]="settingsOutline" aria-hidden="true" />设置网络
      </button>
    }
  `,
  styleUrl: './splash.page.scss',
})
export default class SplashPage {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  private readonly users = inject(UserService);

  protected readonly isOffline = signal(true);
  protected readonly no = signal(1);

  protected readonly settingsOutline = settingsOutline;
  private count = 0;
  private routing?: Subscription;

  constructor() {
    onScreen({
      entered: () => {
        this.native.hideLaunchScreen();
        this.autoRoute();
      },
      running: () => () => this.stop(),
    });
  }

  protected setNetwork(): void {
    this.native.setNetwork(null).subscribe();
  }

  private autoRoute(): void {
    this.stop();
    this.isOffline.set(true);
    this.routing = this.checkNetwork()
      .pipe(mergeMap(() => this.autoLogin()))
      .subscribe((url) => void this.links.goRoot(url));
  }

  /** Answers once, when there is a network, however many questions are still unanswered by then. */
  private checkNetwork(): Observable<unknown> {
    return interval(POLL_MS).pipe(
      tap(() => this.advanceLoader()),
      startWith(0),
      mergeMap(() => this.native.getNetworkType()),
      first(({ type }) => type !== 'NONE'),
    );
  }

  /** Answers with the address to go on to. */
  private autoLogin(): Observable<string> {
    this.isOffline.set(false);
    const home = () => `/${RoleGuard.getHomePage(this.globalData.getUserProfile())}`;
    return this.users.checkLogin().pipe(map((answer) => (answer === true ? home() : answer.toString())));
  }

  private advanceLoader(): void {
    this.no.set(Math.ceil(++this.count / TICKS_PER_LOADER));
    if (this.no() === LOADERS.length) this.count = 1;
  }

  private stop(): void {
    this.routing?.unsubscribe();
  }
}
