import { Component, Injector, inject, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { IonTabs } from '@ionic/angular/ion-tabs';
import { addCircle } from 'ionicons/icons';
import { FirstCards } from '@/services/core/first-cards';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { isAndroid } from '@/services/core/device';
import { tabsHidden } from '@/services/utils/page';
import { keptSearch } from '@/shared/asking/kept-search';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PageLinks } from '@/services/core/page-link';
import { forwardPageEvents } from '@/shared/screen/shell-events';

/** The frame of the phone layout: four tabs around the publish button. */
@Component({
  selector: 'app-phone',
  imports: [IonIcon, IonTabs, IonTabBar, IonTabButton],
  templateUrl: './tabs.page.html',
  styleUrl: './tabs.page.scss',
})
export default class TabsPage {
  private readonly injector = inject(Injector);
  private readonly links = inject(PageLinks);
  private readonly router = inject(Router);
  private readonly utils = inject(Utils);
  private readonly publishing = new OneAtATime();

  protected readonly tabsHidden = tabsHidden;
  protected readonly addIcon = addCircle;
  protected readonly addBtnCss = isAndroid() ? 'add-btn' : 'add-btn ios-tab';

  private readonly tabs = viewChild.required(IonTabs);

  constructor() {
    inject(FirstCards).expect();
    forwardPageEvents(() => this.tabs().outlet);
    void this.resumeSearch();
  }

  /** The kit takes a tap on the tab that is still shown for nothing, and the one that was tapped before it would come. */
  protected callOffTab(): void {
    this.router.currentNavigation()?.abort();
  }

  /** Askers publish a question, answerers a goods. */
  protected openPublish(): void {
    void this.publishing.run(async () => {
      await this.utils.dismissModal();
      await this.openEditor(GlobalData.isTea() ? 'goodsEdit' : 'questionEdit');
    });
  }

  /** A reload has taken the ask sheet away, while teachers are still being called. */
  private async resumeSearch(): Promise<void> {
    if (!keptSearch(inject(GlobalData).userProfile().userId)) return;
    const { DispatchFollower } = await import('@/shared/asking/dispatch-follower');
    const { phases, resumed } = this.injector.get(DispatchFollower);
    await resumed;
    if (phases.phase() !== 'idle') await this.openEditor('questionEdit');
  }

  private async openEditor(editor: 'goodsEdit' | 'questionEdit'): Promise<void> {
    await this.links.modal(editor, {}, 'fullscreen-modal');
  }
}
