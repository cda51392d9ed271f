import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationSkipped,
  NavigationStart,
  Router,
  UrlSerializer,
  type Event,
} from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { AppHistory, type HistoryMove } from './app-history';
import { Covers } from './covers';
import { GlobalData } from './global-data';
import { Overlays } from './overlays';

/** The `info` of a navigation that follows the browser's history. */
export const FROM_HISTORY = 'history';

/** Leaves the current page for good, for one beneath it that the kit doesn't hold. */
export const TO_FORMER_PAGE = { info: FROM_HISTORY, replaceUrl: true };

/** The pages that end a login when they are entered, by whatever address was typed in. */
export const LOGIN_ENDS = /^\/login(-pad)?(\/reg)?(\?|$)/;

/** Before the kit's own handlers for overlays and pages. */
const BACK_KEY_PRIORITY = 101;

/** Makes every way back the same: it closes the top cover, or else takes the top page off the kit's stack. */
@Injectable()
export class AppNav extends NavController {
  private readonly covers = inject(Covers);
  private readonly globalData = inject(GlobalData);
  private readonly history = inject(AppHistory);
  private readonly overlays = inject(Overlays);
  /** What the next navigation shall look like. */
  private wanted?: Parameters<NavController['setDirection']>;
  private isRedirect = false;

  constructor() {
    const [platform, router] = [inject(Platform), inject(Router)];
    super(platform, inject(Location), inject(UrlSerializer), router);
    router.events.subscribe((event) => this.giveDirection(event));
    this.history.onMove((move) => this.follow(move));
    platform.backButton.subscribeWithPriority(BACK_KEY_PRIORITY, async (passOn) => {
      if (!(await this.covers.closeTop(this.history.path()))) passOn();
    });
  }

  /** Each way starts by calling off one that is still under way, and the kit would then forget the direction of both. */
  override setDirection(...wanted: Parameters<NavController['setDirection']>): void {
    this.wanted = wanted;
  }

  private giveDirection(event: Event): void {
    if (event instanceof NavigationStart) {
      // Guards redirect only to a home or the login, and the former pages mustn't stay alive beneath.
      if (this.isRedirect || this.endsLogin(event.url)) super.setDirection('root');
      else this.history.isReturning = this.wanted?.[0] === 'back';
      if (this.wanted) super.setDirection(...this.wanted);
    }
    if (event instanceof NavigationStart || event instanceof NavigationSkipped) this.wanted = undefined;
    this.isRedirect = event instanceof NavigationCancel && event.code === NavigationCancellationCode.Redirect;
  }

  private endsLogin(address: string): boolean {
    return !!this.globalData.userProfile().token && LOGIN_ENDS.test(address);
  }

  private async follow({ steps, accept }: HistoryMove): Promise<void> {
    if (steps === -1 && (await this.covers.closeTop(this.history.path()))) return;
    void this.overlays.dismissAll();
    // The entry before may be another tab's, so the page beneath comes first.
    if (steps === -1 && (await this.pop())) return;
    if (steps < 0) await this.navigateBack(accept(), TO_FORMER_PAGE);
    else await this.navigateForward(accept(), { info: FROM_HISTORY });
  }
}
