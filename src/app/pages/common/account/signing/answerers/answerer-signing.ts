import { computed, inject, linkedSignal, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { AnswererQuery, MemberAnswerer, UserAnswerer } from '@/records/answerer';
import { isOk } from '@/records/api-response';
import type { MemberInfo, MembershipInfo } from '@/records/membership';
import { AnswererService } from '@/services/api/answerer.service';
import { MembershipService } from '@/services/api/membership.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks, type PageName } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import type { LoadState } from '@/shared/lists/load-state.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Signings } from '@/shared/user/signings';
import { Detour } from '../detour';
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
  /** Also from a routed page. */
  opensProfileAsModal?: true;
  /** Where a routed page leads for memberships. */
  membership: PageName;
}

/** The asker's side of signing: her slots, the search, her signings, and what she can do with a row. */
export class AnswererSigning {
  private readonly answerers = inject(AnswererService);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly memberships = inject(MembershipService);
  private readonly utils = inject(Utils);
  private readonly applying = new OneAtATime();
  private readonly detour = new Detour();
  private latest = 0;

  private readonly purchase = signal<MemberInfo | undefined>(undefined);
  /** The identities asked from here, which count as signed before the signings are read again. */
  private readonly applied = signal<string[]>([]);

  readonly scope = linkedSignal<SigningScope, SigningScope>({
    source: () => this.given(),
    computation: (given, previous) => ({ ...previous?.value, ...given }),
    equal: (a, b) => JSON.stringify(a) === JSON.stringify(b),
  });
  readonly tab = signal<'search' | 'signings'>('search');
  readonly plan = signal<MembershipInfo | undefined>(undefined);
  /** Of the plan and its purchase, for which both lists wait. */
  readonly state = signal<LoadState>('idle');
  readonly failure = signal('');

  readonly search = new AnswererSearch(() => ({
    ...this.options.order,
    labelCode: this.scope().labelCode,
    level: Number(this.plan()?.answererLevel),
  }));
  readonly signings = new Signings('asker', () => this.answerers.listAnswerers({ labelCode: this.scope().labelCode }));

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
    private readonly options: SigningOptions,
  ) {}

  async load(): Promise<void> {
    const { memId } = this.scope();
    if (!memId && this.options.needsPlan) return;
    const request = ++this.latest;
    if (memId) {
      this.state.set('loading');
      const answer = await firstValueFrom(this.memberships.getInfo(memId));
      if (request !== this.latest) return;
      if (!isOk(answer)) return this.fail(answer.msg);
      this.plan.set(answer.data);
      this.search.searchAnswererList();
    }
    await this.loadMyMember(request);
  }

  /** For after a change: it moves nobody in the search, so that keeps the reader's place. */
  async refresh(): Promise<void> {
    if (this.state() === 'loaded') await this.loadMyMember(++this.latest);
    else await this.load();
  }

  /** A refused or ended signing counts too: it is applied for again from its profile. */
  isSigned({ id, userId, labelCode }: UserAnswerer): boolean {
    const isTheirs = (signing: MemberAnswerer) => signing.labelCode === labelCode && signing.answererUserId === userId;
    return this.applied().includes(id) || this.signings.rows().some(isTheirs);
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
    void this.detour.open('teaProfile', { userId, answererId }, this.options.opensProfileAsModal);
  }

  openMembership(): void {
    void this.detour.open(this.detour.isFromModal ? 'stuMembership' : this.options.membership);
  }

  private async loadMyMember(request: number): Promise<void> {
    const plan = this.plan();
    if (plan) {
      const answer = await firstValueFrom(this.memberships.my());
      if (request !== this.latest) return;
      if (!isOk(answer)) return this.fail(answer.msg);
      this.purchase.set(answer.data.findLast(({ memId, state }) => memId === plan.id && state === '1'));
    }
    this.state.set('loaded');
    await this.signings.load();
  }

  private fail(msg: string): void {
    this.state.set('failed');
    this.failure.set(msg);
    this.utils.showToast(msg);
  }
}
