import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { MemberInfo, PlanLabel } from '@/records/membership';
import { MembershipService } from '@/services/api/membership.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';

/** The user's purchases in every state, and what those in force cover. */
export class OwnPurchases {
  private readonly memberships = inject(MembershipService);
  private readonly utils = inject(Utils);
  private readonly labelsByPlan = signal<Record<string, PlanLabel[] | undefined>>({});
  private readonly read = new LatestRead();

  readonly rows = signal<MemberInfo[]>([]);
  readonly state = this.read.state;
  readonly failure = this.read.failure;

  private readonly inForce = computed(() => this.rows().filter(({ state }) => state === '1'));
  readonly heldPlanIds = computed(() => new Set(this.inForce().map(({ memId }) => String(memId))));
  readonly boughtLabelCodes = computed(
    () => new Set(this.inForce().flatMap((purchase) => this.labelsOf(purchase).map(({ id }) => String(id)))),
  );

  labelsOf({ state, memId }: MemberInfo): PlanLabel[] {
    return (state === '1' && this.labelsByPlan()[memId]) || [];
  }

  /** Answers the purchases. After a refusal, or when a later load has overtaken it, it answers nothing. */
  async load(): Promise<MemberInfo[] | undefined> {
    const answer = await this.read.run(this.memberships.my());
    if (!answer) return undefined;
    this.rows.set(answer.data);
    this.heldPlanIds().forEach((memId) => void this.loadMemDetail(memId));
    return answer.data;
  }

  markRefunded(id: string): void {
    this.rows.update((rows) => rows.map((row) => (row.id === id ? { ...row, state: '-1' } : row)));
  }

  private async loadMemDetail(memId: string): Promise<void> {
    const answer = await firstValueFrom(this.memberships.getInfo(memId));
    if (isOk(answer)) this.labelsByPlan.update((known) => ({ ...known, [memId]: answer.labels }));
    else this.utils.showToast(answer.msg);
  }
}
