import { computed, inject, linkedSignal, signal } from '@angular/core';
import {
  planPrices,
  type Cycle,
  type MembershipInfo,
  type MembershipPrice,
  type MembershipSearch,
} from '@/records/membership';
import { AskerService } from '@/services/api/asker.service';
import { MembershipService } from '@/services/api/membership.service';
import { Utils } from '@/services/utils/utils';
import { Reading } from '@/shared/reading';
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

  readonly followed = new Reading(inject(AskerService).my);
  /** Null for any. */
  readonly level = signal<string | null>(null);
  readonly found = new Reading(() => this.memberships.search(this.query()));

  private readonly followedCodes = computed(() =>
    this.followed
      .value()
      ?.map(({ labelCode }) => labelCode)
      .join(),
  );
  /** They stay through the reload that follows an order. */
  private readonly selectedCodes = linkedSignal({ source: this.followedCodes, computation: (): string[] => [] });
  private readonly chosenCycles = linkedSignal({
    source: this.found.value,
    computation: (): Record<string, Cycle> => ({}),
  });

  readonly askerList = computed(() =>
    (this.followed.value() ?? []).map((asker) => {
      const buyed = this.purchases.boughtLabelCodes().has(asker.labelCode);
      return { ...asker, buyed, selected: !buyed && this.selectedCodes().includes(asker.labelCode) };
    }),
  );
  readonly offers = computed(() =>
    (this.found.value() ?? [])
      .filter(({ id }) => !this.purchases.heldPlanIds().has(id))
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
    if (!this.query().ids) return this.utils.showAlert('提示', '请至少选择一个场景标签');
    // Without them a plan that is held already would be offered again.
    if (!this.purchases.value() && !(await this.purchases.reload())) return;
    await this.found.reload();
  }

  private query(): MembershipSearch {
    const codes = this.askerList().flatMap(({ selected, labelCode }) => (selected ? [labelCode] : []));
    const filters = { ids: codes.join(), answererLevel: this.level(), answererNum: null, title: null };
    return { ...filters, orderByColumn: 'title', isAsc: 'asc' };
  }
}
