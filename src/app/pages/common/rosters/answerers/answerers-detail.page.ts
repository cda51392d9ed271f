import { Component, input } from '@angular/core';
import type { ProfileData } from '../profile/profile';
import { ProfileViewComponent } from '../profile/profile-view.component';
import { AnswererProfile } from './answerer-profile';
import { QualificationRowComponent } from './qualification-row.component';

/** The public profile of an answerer. */
@Component({
  selector: 'app-answerers-detail',
  imports: [ProfileViewComponent, QualificationRowComponent],
  template: `
    <app-profile-view [profile]="profile" [rating]="profile.userProfile()?.goodjob ?? 0" ratingCaption="好评">
      <ng-template let-identity><app-qualification-row [identity]="identity" /></ng-template>
    </app-profile-view>
  `,
})
export default class AnswerersDetailPage {
  readonly data = input<ProfileData>({});

  protected readonly profile = new AnswererProfile(this.data);
}
