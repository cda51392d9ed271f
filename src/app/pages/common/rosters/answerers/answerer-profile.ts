import { computed, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { UserAnswerer } from '@/records/answerer';
import { isOk } from '@/records/api-response';
import { AnswererService } from '@/services/api/answerer.service';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { Profile } from '../profile/profile';
import { END_OF_SIGNING, type ProfileAction } from '../profile/profile-action';

const CERTIFIED = { state: '2', pageNum: 1, pageSize: 100 } as const;

/** An answerer as an asker sees them. `answererId` is the identity that the viewer may sign. */
export class AnswererProfile extends Profile<UserAnswerer> {
  private readonly answerers = inject(AnswererService);
  private readonly utils = inject(Utils);
  private readonly applying = new OneAtATime();
  private readonly confirm = new Confirm();
  /** "Y" or "N". A request that waits for its reply counts as signed. */
  protected readonly signing = new Reading((answererId) => answererId && this.answerers.checkSigned({ answererId }), {
    about: this.answererId,
  });

  protected readonly offers = computed(() => [...this.signingActions(), ...this.listing.actions()]);

  protected searchIdentities(userId: string) {
    return this.answerers.search({ userId, ...CERTIFIED });
  }

  private signingActions(): ProfileAction[] {
    if (!this.signing.value()) return [];
    if (this.signing.value() === 'Y') return [{ text: '- 解 约', run: () => this.signClose() }];
    return [{ text: '+ 签 约', leads: true, run: () => this.applying.run(() => this.signApply()) }];
  }

  private async signApply(): Promise<void> {
    const answer = await firstValueFrom(this.answerers.signApply({ answererId: this.answererId() }));
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.utils.showToast('签约申请提交成功');
    this.noteSigned(true);
  }

  private async signClose(): Promise<void> {
    const request = this.answerers.signClose({ answererId: this.answererId() });
    if (await this.confirm.run(request, END_OF_SIGNING)) this.noteSigned(false);
  }

  private noteSigned(isSigned: boolean): void {
    this.signing.update(() => (isSigned ? 'Y' : 'N'));
    this.globalData.isFlash = true;
  }
}
