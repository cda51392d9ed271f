import { Component, input } from '@angular/core';
import { ProfileViewComponent } from '../profile/profile-view.component';
import { shownProfile, type ProfileData } from '../profile/shown-profile';
import { AnswererProfile } from './answerer-profile';
import { QualificationRowComponent } from './qualification-row.component';

/** The public profile of an answerer. */
@Component({
  selector: 'app-answerers-detail',
  imports: [ProfileViewComponent, QualificationRowComponent],
  template: `
    <app-profile-view [profile]="profile()" [rating]="profile().userProfile()?.goodjob ?? 0" ratingCaption="好评">
      <ng-template let-identity><app-qualification-row [identity]="identity" /></ng-template>
    </app-profile-view>
  `,
})
export default class AnswerersDetailPage {
  readonly data = input<ProfileData>({});

  protected readonly profile = shownProfile(AnswererProfile, this.data);
}
