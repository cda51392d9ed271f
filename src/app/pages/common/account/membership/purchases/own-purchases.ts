import { computed, inject } from '@angular/core';
import { forkJoin, map } from 'rxjs';
import { isOk, type Data, type Refusal } from '@/records/api-response';
import type { MemberInfo, PlanLabel } from '@/records/membership';
import { MembershipService } from '@/services/api/membership.service';
import type { Answer } from '@/services/core/http.service';
import { Reading } from '@/shared/reading';

/** The user's purchases in every state, and what those in force cover. */
export class OwnPurchases extends Reading<Data<MemberInfo[]>> {
  private readonly memberships = inject(MembershipService);
  private readonly labelsByPlan = new Reading(() => this.loadLabels());

  readonly rows = computed(() => this.value() ?? []);
  private readonly inForce = computed(() => this.rows().filter(({ state }) => state === '1'));
  readonly heldPlanIds = computed(() => new Set(this.inForce().map(({ memId }) => memId)));
  readonly boughtLabelCodes = computed(
    () => new Set(this.inForce().flatMap((purchase) => this.labelsOf(purchase).map(({ id }) => id))),
  );

  constructor() {
    super(inject(MembershipService).my);
  }

  labelsOf({ state, memId }: MemberInfo): PlanLabel[] {
    return (state === '1' && this.labelsByPlan.value()?.[memId]) || [];
  }

  override async reload(): Promise<MemberInfo[] | undefined> {
    const purchases = await super.reload();
    if (purchases) void this.labelsByPlan.reload();
    return purchases;
  }

  markRefunded(id: string): void {
    this.update((rows) => rows?.map((row) => (row.id === id ? { ...row, state: '-1' } : row)));
  }

  private loadLabels(): Answer<Data<Record<string, PlanLabel[] | undefined>>> | undefined {
    const ids = [...this.heldPlanIds()];
    if (!ids.length) return undefined;
    return forkJoin(ids.map((id) => this.memberships.getInfo(id))).pipe(
      map((answers) => {
        const labels = answers.map((answer, place) => [ids[place], isOk(answer) ? answer.labels : []]);
        return (
          answers.find((answer): answer is Refusal => !isOk(answer)) ?? { code: 200, data: Object.fromEntries(labels) }
        );
      }),
    );
  }
}
