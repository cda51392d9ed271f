import { inject, signal } from '@angular/core';
import { RostersService } from '@/services/api/rosters.service';
import { LatestRead } from '@/shared/lists/latest-read';
import { OneAtATime } from '@/shared/one-at-a-time';
import { OwnProfile } from '@/shared/user/own-profile';

/** Whether the user follows somebody. */
export class Following {
  private readonly rosters = inject(RostersService);
  private readonly ownProfile = inject(OwnProfile);
  /** Check and change share it, so that a slow check can't undo a tap. */
  private readonly latest = new LatestRead();
  private readonly changing = new OneAtATime();
  private readonly flag = signal(false);

  readonly isOn = this.flag.asReadonly();

  constructor(private readonly partnerId: string) {}

  async load(): Promise<void> {
    const answer = await this.latest.run(this.rosters.checkFollow({ partnerId: this.partnerId }));
    if (answer) this.flag.set(!!answer.data?.length);
  }

  async toggle(): Promise<void> {
    const wanted = !this.isOn();
    const change = this.rosters[wanted ? 'addFollow' : 'deleteFollow']({ partnerId: this.partnerId });
    if (!(await this.changing.run(() => this.latest.run(change)))) return;
    this.flag.set(wanted);
    this.ownProfile.refresh();
  }
}
