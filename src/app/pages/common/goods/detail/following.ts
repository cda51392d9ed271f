import { computed, inject } from '@angular/core';
import { firstValueFrom, map } from 'rxjs';
import { isOk } from '@/records/api-response';
import { RostersService } from '@/services/api/rosters.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { OwnProfile } from '@/shared/user/own-profile';

/** Whether the user follows somebody. */
export class Following {
  private readonly rosters = inject(RostersService);
  private readonly ownProfile = inject(OwnProfile);
  private readonly utils = inject(Utils);
  private readonly changing = new OneAtATime();

  readonly check = new Reading(() =>
    this.rosters
      .checkFollow({ partnerId: this.partnerId })
      .pipe(map((answer) => (isOk(answer) ? { ...answer, data: answer.data.length > 0 } : answer))),
  );
  readonly isOn = computed(() => !!this.check.value());

  constructor(private readonly partnerId: string) {}

  async toggle(): Promise<void> {
    await this.changing.run(async () => {
      const wanted = !this.isOn();
      const change = this.rosters[wanted ? 'addFollow' : 'deleteFollow']({ partnerId: this.partnerId });
      const answer = await firstValueFrom(change);
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.check.update(() => wanted);
      this.ownProfile.refresh();
    });
  }
}
