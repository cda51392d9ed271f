import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { camera } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { entriesOf } from '@/basics/values';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { NO_NAME, nameFault, type NameAndDescription, type ProfileEdit, type UserProfileInfo } from '@/records/user';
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
import { allSettled } from '@/shared/uploads/uploads';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { OwnProfile } from '@/shared/user/own-profile';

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
    UploadsComponent,
    DefaultAvatarPipe,
    DefaultPicPipe,
  ],
  templateUrl: './edit.page.html',
  styleUrl: './edit.page.scss',
})
export default class MineEditPage {
  private readonly ownProfile = inject(OwnProfile);
  private readonly globalData = inject(GlobalData);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly exit = new PageExit();
  protected readonly saving = new OneAtATime();
  protected readonly avatar = new PicturePicker();
  protected readonly background = new PicturePicker();

  protected readonly cameraIcon = camera;
  protected readonly stored = new Reading(() => this.users.getUserProfile('self'), { isQuiet: true });
  /** Missing until it has loaded: a save sends every field, so one from an empty form would wipe the profile. */
  protected readonly userProfile = linkedSignal<
    UserProfileInfo | undefined,
    (UserProfileInfo & NameAndDescription) | undefined
  >({
    source: this.stored.value,
    computation: (stored, edited) => edited?.value ?? (stored && { ...stored, ...entriesOf(stored, NO_NAME) }),
  });

  private readonly entered = computed(() => {
    const profile = this.userProfile();
    return profile && { ...profile, name: profile.name.trim(), bewrite: profile.bewrite.trim() };
  });

  constructor() {
    hideTabsWhileShown();
    onScreen({ shown: () => this.userProfile() ?? this.stored.reload(), engages: () => true });
  }

  protected change(changes: Partial<ProfileEdit & NameAndDescription>): void {
    this.userProfile.update((profile) => profile && { ...profile, ...changes });
  }

  /** This device shows the new avatar at once; the server learns of it with the save. */
  protected uploadAvatar(chooser: HTMLInputElement): void {
    void this.avatar.pick(chooser, ({ url }) => {
      this.change({ avatar: url });
      this.globalData.updateUserProfile({ avatar: url });
    });
  }

  protected uploadBg(chooser: HTMLInputElement): void {
    void this.background.pick(chooser, ({ url }) => this.change({ background: url }));
  }

  protected async updatePost(): Promise<void> {
    const entered = this.entered();
    if (!entered) return;
    const fault = nameFault(entered);
    if (fault) return this.utils.showAlert('提示', fault);

    await this.saving.run(async () => {
      if (!(await allSettled(this.avatar, this.background))) return;
      const answer = await this.ownProfile.save(this.entered() ?? entered);
      if (isOk(answer)) await this.exit.leave();
      else this.utils.showToast(answer.msg);
    });
  }
}
