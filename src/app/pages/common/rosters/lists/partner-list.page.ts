/*
 * Pages through one of the viewer's two lists, opens the profile behind an entry and takes entries
 * off. `kind` picks a row of `ROSTERS`, and that row names the `RostersService` methods to call,
 * so the same code serves both lists. Loading goes through `PagedList`, and a removal through
 * `Confirm`.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { trashOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { RosterEntryInfo } from '@/records/rosters';
import { RostersService } from '@/services/api/rosters.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Confirm } from '@/shared/confirm';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { PagedList } from '@/shared/lists/paged-list';
import { onScreen } from '@/shared/screen/on-screen';
import { CHANGE_OF_LIST, ROSTERS, type RosterKind } from '../roster-kinds';

/** The user's black list or white list. People get on it from their profile. */
@Component({
  selector: 'app-partner-list',
  imports: [AccountPageComponent, DefaultAvatarPipe, IonIcon, ListEndComponent],
  templateUrl: './partner-list.page.html',
  styleUrl: './partner-list.page.scss',
})
export default class PartnerListPage {
  private readonly rosters = inject(RostersService);
  private readonly viewer = inject(GlobalData).userProfile;
  private readonly links = inject(PageLinks);
  private readonly confirm = new Confirm();

  readonly kind = input.required<RosterKind>();

  protected readonly trashOutline = trashOutline;
  protected readonly roster = computed(() => ROSTERS[this.kind()]);
  /**
   * The method is looked up at each load, not here: a required input can't be read yet while the
   * fields are being set up. For `black`, `roster().load` is `loadBlacklist`.
   */
  protected readonly list = new PagedList((query) => this.rosters[this.roster().load](query));

  constructor() {
    onScreen(() => this.list.reload());
  }

  /** An entry doesn't say what its partner is: askers are taken to list answerers, and the others askers. */
  protected async showDetail({ partnerId }: RosterEntryInfo): Promise<void> {
    const profile = this.viewer().userType === 'STU' ? 'teaProfile' : 'stuProfile';
    await this.links.open(profile, { userId: partnerId });
  }

  /**
   * The row is dropped from the loaded list only after `confirm.run` gives a truthy result, so a
   * removal that didn't go through leaves it in place. No page is read again for this.
   */
  protected async remove({ id }: RosterEntryInfo): Promise<void> {
    const request = this.rosters[this.roster().delete]({ id });
    if (await this.confirm.run(request, CHANGE_OF_LIST)) this.list.remove((entry) => entry.id === id);
  }
}
