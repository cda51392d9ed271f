import { computed, inject, linkedSignal, signal } from '@angular/core';
import { HeldLabels } from '@/pages/common/labels/held-labels';
import { planPrices, type Cycle, type MembershipInfo, type MembershipPrice } from '@/records/membership';
import { AskerService } from '@/services/api/asker.service';
import { MembershipService } from '@/services/api/membership.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';
import type { OwnPurchases } from '../purchases/own-purchases';

/** A plan that the search has found, with the cycle that the user has chosen for it. */
export interface PlanOffer extends MembershipInfo {
  priceCfg: MembershipPrice[];
  chosen?: MembershipPrice;
}

/** Finds plans for the labels that the user follows, leaving out what is bought already. */
export class PlanSearch {
  private readonly memberships = inject(MembershipService);
  private readonly utils = inject(Utils);
  private readonly read = new LatestRead();

  readonly followed = new HeldLabels(inject(AskerService).my);
  /** Null for any. */
  readonly level = signal<string | null>(null);
  readonly state = this.read.state;
  readonly failure = this.read.failure;

  private readonly selectedCodes = linkedSignal({ source: this.followed.rows, computation: (): string[] => [] });
  private readonly found = signal<MembershipInfo[]>([]);
  private readonly chosenCycles = signal<Record<string, Cycle>>({});

  readonly askerList = computed(() =>
    this.followed.rows().map((asker) => {
      const buyed = this.purchases.boughtLabelCodes().has(String(asker.labelCode));
      return { ...asker, buyed, selected: !buyed && this.selectedCodes().includes(asker.labelCode) };
    }),
  );
  readonly offers = computed(() =>
    this.found()
      .filter(({ id }) => !this.purchases.heldPlanIds().has(String(id)))
      .map((plan): PlanOffer => {
        const priceCfg = planPrices(plan);
        return { ...plan, priceCfg, chosen: priceCfg.find(({ cycle }) => cycle === this.chosenCycles()[plan.id]) };
      }),
  );

  constructor(private readonly purchases: OwnPurchases) {}

  selectAsker(labelCode: string): void {
    this.selectedCodes.update((codes) =>
      codes.includes(labelCode) ? codes.filter((code) => code !== labelCode) : [...codes, labelCode],
    );
  }

  setQueryLevel(level: string): void {
    this.level.update((current) => (current === level ? null : level));
  }

  chosenPrice({ id }: PlanOffer, { cycle }: MembershipPrice): void {
    this.chosenCycles.update((cycles) => ({ ...cycles, [id]: cycle }));
  }

  async searchMember(): Promise<void> {
    const codes = this.askerList().flatMap(({ selected, labelCode }) => (selected ? [labelCode] : []));
    if (!codes.length) return this.utils.showAlert('提示', '请至少选择一个场景标签');
    const filters = { ids: codes.join(), answererLevel: this.level(), answererNum: null, title: null };
    const answer = await this.read.run(this.memberships.search({ ...filters, orderByColumn: 'title', isAsc: 'asc' }));
    if (!answer) return;
    this.found.set(answer.data);
    this.chosenCycles.set({});
  }
}
