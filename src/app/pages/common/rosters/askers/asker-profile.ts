import { computed, inject } from '@angular/core';
import type { SigningState } from '@/records/answerer';
import type { UserAsker } from '@/records/asker';
import { AnswererService } from '@/services/api/answerer.service';
import { AskerService } from '@/services/api/asker.service';
import { Confirm } from '@/shared/confirm';
import { Reading } from '@/shared/reading';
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
  protected readonly signing = new Reading((id) => id && this.answerers.getMemberAnswererInfo(id), {
    about: this.answererId,
  });

  private readonly accept: ProfileAction = { text: '+ 签 约', leads: true, run: () => this.bringTo('OK') };
  private readonly refuse: ProfileAction = { text: '- 拒 约', run: () => this.bringTo('NO') };
  private readonly end: ProfileAction = { text: '- 解 约', run: () => this.bringTo('DL') };

  private readonly replies: Partial<Record<SigningState, ProfileAction[]>> = {
    RE: [this.accept, this.refuse],
    NO: [this.accept],
    OK: [this.end],
  };

  protected readonly offers = computed(() => {
    const signing = this.signing.value();
    // The id may name a signing with somebody else, which must not be answered under this person's face.
    if (signing?.userId === this.userId()) return this.replies[signing.state] ?? [];
    return signing || this.signing.status() === 'resolved' ? this.listing.actions() : [];
  });

  protected searchIdentities(userId: string) {
    return this.askers.search({ userId });
  }

  private async bringTo(state: keyof typeof QUESTIONS): Promise<void> {
    const request =
      state === 'DL'
        ? this.answerers.signClose({ answererId: this.answererId() })
        : this.answerers.signReply({ memId: this.answererId(), state });
    if (!(await this.confirm.run(request, QUESTIONS[state]))) return;
    this.signing.update((signing) => signing && { ...signing, state });
    this.globalData.isFlash = true;
  }
}
