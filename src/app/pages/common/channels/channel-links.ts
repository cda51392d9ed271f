import { DestroyRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks, type DataOf, type PageName, type PageTarget } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { PageExit } from '@/shared/screen/page-exit';
import type { Role } from './member-rows';

const LABEL_PAGES = {
  stu: { phone: 'stuLabels', tablet: 'padStuLabels' },
  tea: { phone: 'teaLabels', tablet: 'padTeaLabels' },
} as const;

/** The ways between the channel screens, which stand in the phone's tab, above it, or in a tablet's modals. */
export class ChannelLinks {
  private readonly globalData = inject(GlobalData);
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);
  private readonly nav = inject(NavController);
  private readonly exit = new PageExit();

  readonly isInTab = inject(ActivatedRoute).snapshot.parent?.routeConfig?.path === 'phone';

  /** Opens another channel screen above this one. */
  open<Name extends PageName>(page: Name, data?: DataOf<Name>): Promise<void> {
    return this.links.open(this.nearby(page), data);
  }

  /** Like `open`, but a modal makes way. */
  openInstead<Name extends PageName>(page: Name, data?: DataOf<Name>): Promise<void> {
    return this.links.openInstead(this.nearby(page), data);
  }

  /** Opens the labels that the user holds in a role, to add one. */
  openLabels(role: Role): Promise<void> {
    return this.links.open(LABEL_PAGES[role][Utils.getCurrentOS().isTablet ? 'tablet' : 'phone']);
  }

  /** Goes back after a change, which the screens beneath then show. */
  leaveChanged(): Promise<void> {
    this.globalData.isFlash = true;
    return this.exit.leave();
  }

  /** Like `leaveChanged`, but past the detail of a channel that is no more. */
  async leaveDissolved(): Promise<void> {
    if (this.exit.isModal || this.life.destroyed) return this.leaveChanged();
    this.globalData.isFlash = true;
    await this.nav.navigateBack(this.links.address(this.nearby('channels')));
  }

  /** Inside the tab when this screen is, so that the way back leads here. */
  private nearby<Name extends PageName>(page: Name): PageTarget<Name> {
    return this.isInTab ? { page, below: 'phone' } : page;
  }
}
