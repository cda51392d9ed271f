import { computed, inject, linkedSignal, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isStanding, type AnswererQuery, type MemberAnswerer, type UserAnswerer } from '@/records/answerer';
import { isOk } from '@/records/api-response';
import { AnswererService } from '@/services/api/answerer.service';
import { MembershipService } from '@/services/api/membership.service';
import { getCurrentOS } from '@/services/core/device';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading, type Readable } from '@/shared/reading';
import { Signings } from '@/shared/user/signings';
import { AnswererSearch } from './answerer-search';

/** The plan and the label for which answerers are signed. */
export interface SigningScope {
  memId?: string;
  labelCode?: string;
  labelName?: string;
}

export interface SigningOptions {
  /** Without it the search keeps the server's order. */
  order?: Pick<AnswererQuery, 'signedTotal' | 'orderByColumn' | 'isAsc'>;
  /** Loads nothing without a plan. */
  needsPlan?: true;
}

/** The asker's side of signing: her slots, the search, her signings, and what she can do with a row. */
export class AnswererSigning implements Readable {
  private readonly answerers = inject(AnswererService);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly memberships = inject(MembershipService);
  private readonly utils = inject(Utils);
  private readonly applying = new OneAtATime();

  /** The identities asked from here, which count as signed before the signings are read again. */
  private readonly applied = signal<string[]>([]);

  readonly scope = linkedSignal<SigningScope, SigningScope>({
    source: () => this.given(),
    computation: (given, previous) => ({ ...previous?.value, ...given }),
    equal: (a, b) => JSON.stringify(a) === JSON.stringify(b),
  });
  readonly tab = signal<'search' | 'signings'>('search');

  private readonly planReading = new Reading((memId) => memId && this.memberships.getInfo(memId), {
    about: () => this.scope().memId,
  });
  private readonly purchases = new Reading(() => (this.plan() ? this.memberships.my() : undefined));
  readonly plan = this.planReading.value;
  /** Of the plan, for which both lists wait. */
  readonly status = this.planReading.status;
  readonly error = this.planReading.error;

  readonly search = new AnswererSearch(() => ({
    ...this.options.order,
    labelCode: this.scope().labelCode,
    level: Number(this.plan()?.answererLevel),
  }));
  readonly signings = new Signings('asker', () => this.answerers.listAnswerers({ labelCode: this.scope().labelCode }));

  private readonly purchase = computed(() =>
    this.purchases.value()?.findLast(({ memId, state }) => memId === this.plan()?.id && state === '1'),
  );
  /** Unknown without a purchase of the plan; the server then decides. */
  readonly freeSlots = computed(() => {
    const purchase = this.purchase();
    return purchase && Math.max(0, purchase.answererNum - (purchase.answererNum2 || 0));
  });
  readonly signingsCaption = computed(() => {
    const used = this.purchase()?.answererNum2;
    return used ? `已签(${used})` : '已签';
  });

  constructor(
    private readonly given: () => SigningScope,
    private readonly options: SigningOptions = {},
  ) {}

  async reload(): Promise<void> {
    const plan = await this.planReading.reload();
    if (plan) this.search.searchAnswererList();
    if (plan || !this.scope().memId) await this.loadSigned();
  }

  /** For after a change: it moves nobody in the search, so that keeps the reader's place. */
  async refresh(): Promise<void> {
    await (this.status() === 'resolved' ? this.loadSigned() : this.reload());
  }

  /** A refused or ended signing counts too, and is applied for again from its profile, until he is certified anew. */
  isSigned({ id, userId, labelCode }: UserAnswerer): boolean {
    const isTheirs = (signing: MemberAnswerer) => signing.labelCode === labelCode && signing.answererUserId === userId;
    const counts = (signing: MemberAnswerer) => signing.answererId === id || (isTheirs(signing) && isStanding(signing));
    return this.applied().includes(id) || this.signings.rows().some(counts);
  }

  async signApply(answerer: UserAnswerer): Promise<void> {
    if (this.isSigned(answerer)) return;
    await this.applying.run(async () => {
      if (this.freeSlots() === 0) return this.utils.showAlert('提示', '签约权已用满，无法发起新的签约');
      const answer = await firstValueFrom(this.answerers.signApply({ answererId: answerer.id }));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.utils.showToast('签约申请提交成功');
      this.applied.update((ids) => [...ids, answerer.id]);
      this.globalData.isFlash = true;
    });
  }

  /** The trial call. */
  call({ userId, userName, avatar }: UserAnswerer): void {
    if (this.search.marks.has(userId)) void this.links.modal('call', { userId, userName, avatar }, 'fullscreen-modal');
  }

  /** Only with an `answererId` does the profile offer to sign or to end the signing. */
  showDetail(userId: string, answererId?: string): void {
    void this.links.open('teaProfile', { userId, answererId });
  }

  openMembership(): void {
    void this.links.open(getCurrentOS().isTablet ? 'stuMembership' : 'membership');
  }

  private async loadSigned(): Promise<void> {
    if (this.options.needsPlan && !this.plan()) return;
    void this.purchases.reload();
    await this.signings.reload();
  }
}
