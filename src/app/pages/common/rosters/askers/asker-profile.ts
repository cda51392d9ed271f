import { computed, inject, signal } from '@angular/core';
import type { SigningState } from '@/records/answerer';
import type { UserAsker } from '@/records/asker';
import { AnswererService } from '@/services/api/answerer.service';
import { AskerService } from '@/services/api/asker.service';
import { Confirm } from '@/shared/confirm';
import { Profile } from '../profile/profile';
import { END_OF_SIGNING, type ProfileAction } from '../profile/profile-action';

/** The question that is asked before a signing is brought into a state. */
const QUESTIONS = {
  OK: { header: '确认签约吗', message: '您确认通过签约吗？', no: '拒绝' },
  NO: { header: '确认拒绝吗', message: '您确认拒绝签约吗？' },
  DL: END_OF_SIGNING,
};

/** An asker as an answerer sees them. `answererId` is the signing between the two. */
export class AskerProfile extends Profile<UserAsker> {
  private readonly askers = inject(AskerService);
  private readonly answerers = inject(AnswererService);
  private readonly confirm = new Confirm();
  private readonly signing = signal<SigningState | 'unknown' | 'absent'>(this.answererId ? 'unknown' : 'absent');

  private readonly accept: ProfileAction = { text: '+ 签 约', leads: true, run: () => this.bringTo('OK') };
  private readonly refuse: ProfileAction = { text: '- 拒 约', run: () => this.bringTo('NO') };
  private readonly end: ProfileAction = { text: '- 解 约', run: () => this.bringTo('DL') };

  protected readonly offers = computed(() => {
    switch (this.signing()) {
      case 'absent':
        return this.listing.actions();
      case 'RE':
        return [this.accept, this.refuse];
      case 'NO':
        return [this.accept];
      case 'OK':
        return [this.end];
      default:
        return [];
    }
  });

  protected loadIdentities(): void {
    const search = this.askers.search({ userId: this.userId });
    this.reads.start(search, ({ data }) => this.identities.set(data ?? []), this.fail);
  }

  /** The id may name a signing with somebody else, which must not be answered under this person's face. */
  protected loadSigning(): void {
    this.reads.start(this.answerers.getMemberAnswererInfo(this.answererId), ({ data }) =>
      this.signing.set(data?.userId === this.userId ? data.state : 'absent'),
    );
  }

  private async bringTo(state: keyof typeof QUESTIONS): Promise<void> {
    const request =
      state === 'DL'
        ? this.answerers.signClose({ answererId: this.answererId })
        : this.answerers.signReply({ memId: this.answererId, state });
    if (!(await this.confirm.run(request, QUESTIONS[state]))) return;
    this.signing.set(state);
    this.globalData.isFlash = true;
  }
}
