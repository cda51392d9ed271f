import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { notificationsOutline, searchOutline } from 'ionicons/icons';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { NativeService } from '@/services/native/native.service';
import { onScreen } from '@/shared/screen/on-screen';
import { Availability } from '@/shared/user/availability';
import { DiscoverPage } from './discover/discover.component';
import { FollowPage } from './follow/follow.component';
import { SearchPage } from './search/search.component';
import { TaskPoolPage } from './tasks/tasks-pool.component';
import { WorkButtonComponent } from './work-button.component';

const MODES = { follow: '关注', discover: '发现', tasks: '抢答' };

type Mode = keyof typeof MODES;

/** The phone's first tab: three lists under one header, the search, and an answerer's button for waiting or resting. */
@Component({
  selector: 'app-phone-home',
  imports: [IonIcon, DiscoverPage, FollowPage, SearchPage, TaskPoolPage, TextTabsComponent, WorkButtonComponent],
  templateUrl: './home.page.html',
  styleUrl: './home.page.scss',
})
export default class HomePage {
  private readonly availability = inject(Availability);
  private readonly native = inject(NativeService);
  protected readonly links = inject(PageLinks);

  protected readonly MODES = MODES;
  protected readonly icons = { notificationsOutline, searchOutline };

  protected readonly isTea = signal(GlobalData.isTea());
  protected readonly model = signal<Mode>(this.isTea() ? 'tasks' : 'discover');
  /** A list is made when it is first chosen, and then keeps its rows and its place while it is hidden. */
  protected readonly created = signal(new Set([this.model()]));
  protected readonly showSearch = signal(false);

  constructor() {
    onScreen({
      shown: () => {
        this.isTea.set(GlobalData.isTea());
        if (this.isTea()) void this.availability.readState();
      },
      entered: () => this.native.hideLaunchScreen(),
    });
  }

  protected setModel(mode: Mode): void {
    this.model.set(mode);
    this.created.update((modes) => new Set(modes).add(mode));
  }
}
