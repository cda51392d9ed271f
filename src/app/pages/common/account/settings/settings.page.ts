import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { helpCircleOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { Validators } from '@/basics/validators';
import { Logout } from '@/shared/user/logout';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageLinks } from '@/services/core/page-link';
import { settingsEntries, type Target } from './settings-entries';

/** The hub of the account. What it lists stands in `settings-entries.ts`. */
@Component({
  selector: 'app-settings',
  imports: [AccountPageComponent, IonIcon, IonToggle],
  templateUrl: './settings.page.html',
  styleUrl: './settings.page.scss',
})
export default class SettingsPage {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly users = inject(UserService);
  protected readonly logout = new Logout();

  private readonly isTea = GlobalData.isTea();
  private readonly profile = new Reading(() => this.users.getUserProfile('self'));

  /** Until the server has answered, the login's own data stands in, so that no row changes under the finger. */
  protected readonly groups = computed(() => {
    const { userId, userType } = this.globalData.userProfile();
    const { id, kinds } = this.profile.value() ?? { id: userId ?? '', kinds: userType };
    return settingsEntries({ mobile: Validators.isMobileNumber(id) ? id : '', isTea: this.isTea, kinds });
  });

  protected readonly helpIcon = helpCircleOutline;

  constructor() {
    onScreen(() => this.loadUserProfile());
  }

  protected goHelp(): void {
    void this.links.go('qa');
  }

  protected open({ link, way }: Target): void {
    void this.links[way](link);
  }

  protected isOn(storageKey: string): boolean {
    return GlobalData.getStorageItem(storageKey) === 'true';
  }

  protected storeSwitch(storageKey: string, isOn: boolean): void {
    GlobalData.setStorageItem(storageKey, String(isOn));
  }

  private async loadUserProfile(): Promise<void> {
    const profile = await this.profile.reload();
    if (profile) this.globalData.updateUserProfile({ avatar: profile.avatar });
  }
}
