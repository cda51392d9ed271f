import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { searchOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { SpreadMemberInfo } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { PagedList } from '@/shared/lists/paged-list';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';

/** The people whom the user has invited, as a plain list. */
@Component({
  selector: 'app-referrals',
  imports: [AccountPageComponent, DefaultAvatarPipe, IonIcon, ListEndComponent, RelativeTimePipe, TextModelDirective],
  templateUrl: './referrals.page.html',
  styleUrl: './referrals.page.scss',
})
export default class ReferralsPage {
  private readonly users = inject(UserService);
  protected readonly members = new PagedList<SpreadMemberInfo>((query) =>
    this.users.listSpread({ ...query, name: this.searchedName || null }),
  );
  /** Further pages belong to this, whatever has been typed since. */
  private searchedName = '';

  protected readonly name = signal('');

  protected readonly searchIcon = searchOutline;

  constructor() {
    onScreen(() => this.members.reload());
  }

  protected doSearch(): void {
    this.searchedName = this.name();
    this.members.reset();
  }
}
