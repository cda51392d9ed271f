import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { calendarOutline, closeCircle, personAddOutline, qrCodeOutline, searchOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { InvitationDialogComponent } from '@/components/invitation/invitation-dialog.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { MoneyPipe } from '@/pipes/money.pipe';
import type { SpreadMemberInfo } from '@/records/user';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { PagedList } from '@/shared/lists/paged-list';
import { BackDirective } from '@/shared/screen/back.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';
import { Invitation } from '@/shared/user/invitation';
import { OwnProfile } from '@/shared/user/own-profile';
import { BindingDialogComponent } from './binding-dialog.component';
import { PERIODS, TeamSummary, type Period } from './team-summary';

/** The user's income, the people whom the user has invited, and the two ways to add to them. */
@Component({
  selector: 'app-team',
  imports: [
    AccountPageComponent,
    BackDirective,
    BindingDialogComponent,
    DefaultAvatarPipe,
    InvitationDialogComponent,
    IonIcon,
    ListEndComponent,
    MoneyPipe,
    TextModelDirective,
  ],
  templateUrl: './team.page.html',
  styleUrl: './team.page.scss',
})
export default class TeamPage {
  private readonly ownProfile = inject(OwnProfile);
  private readonly users = inject(UserService);
  protected readonly invitation = new Invitation();
  protected readonly summary = new TeamSummary();
  protected readonly members = new PagedList<SpreadMemberInfo>((query) =>
    this.users.listSpread({ ...query, name: this.name() || null }),
  );

  /** Name and avatar are known from the login, and the profile brings them up to date. */
  protected readonly user = inject(GlobalData).userProfile;
  protected readonly name = signal('');
  protected readonly dialog = signal<'period' | 'binding' | 'invitation' | null>(null);

  protected readonly periods = PERIODS;
  protected readonly icons = { calendarOutline, closeCircle, personAddOutline, qrCodeOutline, searchOutline };

  constructor() {
    onScreen(() => {
      void this.ownProfile.reload();
      void this.invitation.reload();
      this.members.reload();
    });
  }

  protected doSearch(name: string): void {
    this.name.set(name);
    this.members.reset();
  }

  protected setCycle(period: Period): void {
    this.dialog.set(null);
    this.summary.period.set(period);
  }
}
