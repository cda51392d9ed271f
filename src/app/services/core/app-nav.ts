import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { Router, UrlSerializer } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { AppHistory, type HistoryMove } from './app-history';
import { Covers } from './covers';
import { Overlays } from './overlays';

/** The `info` of a navigation that follows the browser's history. */
export const FROM_HISTORY = 'history';

/** Leaves the current page for good, for one beneath it that the kit doesn't hold. */
export const TO_FORMER_PAGE = { info: FROM_HISTORY, replaceUrl: true };

/** Before the kit's own handlers for overlays and pages. */
const BACK_KEY_PRIORITY = 101;

/** Makes every way back the same: it closes the top cover, or else takes the top page off the kit's stack. */
@Injectable()
export class AppNav extends NavController {
  private readonly covers = inject(Covers);
  private readonly history = inject(AppHistory);
  private readonly overlays = inject(Overlays);

  constructor() {
    const platform = inject(Platform);
    super(platform, inject(Location), inject(UrlSerializer), inject(Router));
    this.history.onMove((move) => this.follow(move));
    platform.backButton.subscribeWithPriority(BACK_KEY_PRIORITY, async (passOn) => {
      if (!(await this.covers.closeTop(this.history.path()))) passOn();
    });
  }

  /** Arrow, swipe and hardware key all come through here. */
  override async navigateBack(...target: Parameters<NavController['navigateBack']>): Promise<boolean> {
    this.history.isReturning = true;
    return super.navigateBack(...target).finally(() => (this.history.isReturning = false));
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
