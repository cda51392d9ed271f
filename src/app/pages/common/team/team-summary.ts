import { computed, inject, signal } from '@angular/core';
import type { SummaryPeriod } from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import { UserService } from '@/services/login/user.service';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';

export interface Period extends Pick<SummaryPeriod, 'cycle'> {
  label: string;
  menuText: string;
}

export const PERIODS: Period[] = [
  { cycle: 'w', label: '近一周', menuText: '最近一周' },
  { cycle: 'm', label: '近一月', menuText: '最近一月' },
  { cycle: 's', label: '近一季', menuText: '最近一季度' },
  { cycle: 'h', label: '近半年', menuText: '最近半年' },
  { cycle: 'y', label: '近一年', menuText: '最近一年' },
];

/** What the user earned in a period, and how many joined the team in it. */
export class TeamSummary {
  private readonly finance = inject(FinanceService);
  private readonly users = inject(UserService);

  readonly period = signal(PERIODS[0]);
  private readonly query = computed(() => ({ kinds: null, cycle: this.period().cycle }));
  readonly income = new Reading((query) => this.finance.incomeSummary(query), { about: this.query });
  readonly countSpread = new Reading((query) => this.users.countSpread(query), { about: this.query });

  constructor() {
    onScreen({ about: this.query, read: () => [this.income, this.countSpread].map((figure) => figure.reload()) });
  }
}
