import { Component, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { camera } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { nameFault, type ProfileEdit, type UserProfileInfo } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { PicturePicker } from '@/shared/picture-picker';
import { TextModelDirective } from '@/shared/text-model.directive';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { OwnProfile } from '@/shared/user/own-profile';

const UPLOAD_SECONDS = 30;

/** The editor of the user's own public profile. */
@Component({
  selector: 'app-mine-edit',
  imports: [
    IonButton,
    IonContent,
    IonIcon,
    IonSelect,
    IonSelectOption,
    LoadStateComponent,
    PageHeaderComponent,
    TextModelDirective,
    DefaultAvatarPipe,
    DefaultPicPipe,
  ],
  templateUrl: './edit.page.html',
  styleUrl: './edit.page.scss',
})
export default class MineEditPage {
  private readonly ownProfile = inject(OwnProfile);
  private readonly globalData = inject(GlobalData);
  private readonly picker = inject(PicturePicker);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly exit = new PageExit();
  protected readonly saving = new OneAtATime();

  protected readonly cameraIcon = camera;
  protected readonly stored = new Reading(() => this.users.getUserProfile('self'), { isQuiet: true });
  /** Missing until it has loaded: a save sends every field, so one from an empty form would wipe the profile. */
  protected readonly userProfile = linkedSignal<UserProfileInfo | undefined, UserProfileInfo | undefined>({
    source: this.stored.value,
    computation: (stored, edited) => edited?.value ?? stored,
  });

  constructor() {
    hideTabsWhileShown();
    onScreen({ shown: () => this.userProfile() ?? this.stored.reload() });
  }

  protected change(changes: Partial<ProfileEdit>): void {
    this.userProfile.update((profile) => profile && { ...profile, ...changes });
  }

  /** This device shows the new avatar at once; the server learns of it with the save. */
  protected async uploadAvatar(chooser: HTMLInputElement): Promise<void> {
    const picture = await this.picker.pick(chooser, { loadingSeconds: UPLOAD_SECONDS });
    if (!picture) return;
    this.change({ avatar: picture.url });
    this.globalData.updateUserProfile({ avatar: picture.url });
  }

  protected async uploadBg(chooser: HTMLInputElement): Promise<void> {
    const picture = await this.picker.pick(chooser, { loadingSeconds: UPLOAD_SECONDS });
    if (picture) this.change({ background: picture.url });
  }

  protected async updatePost(): Promise<void> {
    const profile = this.userProfile();
    if (!profile) return;
    const [name, bewrite] = [profile.name.trim(), profile.bewrite.trim()];
    const fault = nameFault({ name, bewrite });
    if (fault) return this.utils.showAlert('提示', fault);

    await this.saving.run(async () => {
      const answer = await this.ownProfile.save({ ...profile, name, bewrite });
      if (isOk(answer)) await this.exit.leave();
      else this.utils.showToast(answer.msg);
    });
  }
}
