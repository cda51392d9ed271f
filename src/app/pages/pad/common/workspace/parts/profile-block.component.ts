import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { createOutline, locationOutline, mailOutline, notificationsOutline, settingsOutline } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { NoticeSummary } from '@/pages/common/notice/notice-summary';
import { isOk, type ApiResponse } from '@/records/api-response';
import type { UserProfileInfo } from '@/records/user';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks, type PageName } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { OwnProfile } from '@/shared/user/own-profile';
import { onScreen } from '@/shared/screen/on-screen';
import { PicturePicker } from '@/shared/picture-picker';
import { UploadsComponent } from '@/shared/uploads/uploads.component';

const EXP_PER_LEVEL = 100;

/** The user's own panel: picture, name and city, the menu, the two badges, and what they have achieved. */
@Component({
  selector: 'app-profile-block',
  imports: [DefaultPicPipe, IonIcon, UploadsComponent],
  templateUrl: './profile-block.component.html',
  styleUrl: './profile-block.component.scss',
})
export class ProfileBlockComponent {
  private readonly links = inject(PageLinks);
  private readonly ownProfile = inject(OwnProfile);
  private readonly utils = inject(Utils);
  private readonly locating = new OneAtATime();
  private readonly opening = new OneAtATime();
  protected readonly avatar = new PicturePicker();

  readonly ownPage = input.required<PageName>();
  readonly messageCount = input.required<number>();

  /** Name and avatar are known from the login, before the profile has come. */
  protected readonly user = inject(GlobalData).userProfile;
  /** A profile that a change has outdated stays on screen until the new one is there. */
  protected readonly userProfile = linkedSignal<UserProfileInfo | undefined, UserProfileInfo | undefined>({
    source: this.ownProfile.value,
    computation: (profile, shown) => profile ?? shown?.value,
  });
  protected readonly notices = new NoticeSummary();
  protected readonly progress = computed(() => (this.userProfile()?.exp ?? 0) % EXP_PER_LEVEL);

  protected readonly EXP_PER_LEVEL = EXP_PER_LEVEL;
  protected readonly icons = { createOutline, locationOutline, mailOutline, notificationsOutline, settingsOutline };

  constructor() {
    onScreen(() => {
      void this.ownProfile.reload();
      void this.notices.reload();
    });
  }

  protected uploadAvatarImg(chooser: HTMLInputElement): void {
    void this.avatar.pick(chooser, ({ url }) => this.report(this.ownProfile.updateAvatar(url)), { size: '-zx100' });
  }

  protected locationCity(): void {
    void this.locating.run(() => this.report(this.ownProfile.locationCity()));
  }

  protected showMineDetail(): void {
    void this.links.modal(this.ownPage(), { userId: this.user().userId }, 'simulator-modal');
  }

  protected openSetting(): void {
    void this.opening.run(() => this.links.modal('padSetting', {}, 'autoscreen-modal'));
  }

  protected openNotice(): void {
    void this.opening.run(() => this.links.modal('padNotice', {}, 'autoscreen-modal'));
  }

  private async report(request: Promise<ApiResponse>): Promise<boolean> {
    const answer = await request;
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    return isOk(answer);
  }
}
