import { Component, computed, input } from '@angular/core';
import type { ProfileData } from '../profile/profile';
import { ProfileViewComponent } from '../profile/profile-view.component';
import { AskerProfile } from './asker-profile';
import { FollowedLabelRowComponent } from './followed-label-row.component';
import { WavesComponent } from './waves.component';

/** The public profile of an asker. */
@Component({
  selector: 'app-askers-detail',
  imports: [FollowedLabelRowComponent, ProfileViewComponent, WavesComponent],
  template: `
    <app-profile-view [profile]="profile" [rating]="goodRate()" ratingCaption="好评%">
      <app-waves />
      <ng-template let-identity><app-followed-label-row [identity]="identity" /></ng-template>
    </app-profile-view>
  `,
})
export default class AskersDetailPage {
  readonly data = input<ProfileData>({});

  protected readonly profile = new AskerProfile(this.data);
  /** A rate of 0 can't be told from no ratings at all. */
  protected readonly goodRate = computed(() => Math.round(100 * (this.profile.userProfile()?.favRate || 1)));
}
