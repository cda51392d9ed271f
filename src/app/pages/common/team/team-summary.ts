import { inject, signal, type WritableSignal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data } from '@/records/api-response';
import type { SummaryPeriod } from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import type { Answer } from '@/services/core/http.service';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';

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
  private readonly utils = inject(Utils);

  readonly period = signal(PERIODS[0]);
  readonly income = signal(0);
  readonly countSpread = signal(0);

  load(period = this.period()): void {
    this.period.set(period);
    const body = { kinds: null, cycle: period.cycle };
    void this.fill(this.income, this.finance.incomeSummary(body));
    void this.fill(this.countSpread, this.users.countSpread(body));
  }

  /** An answer about a period that is no longer shown is dropped. */
  private async fill(figure: WritableSignal<number>, request: Answer<Data<number>>): Promise<void> {
    const period = this.period();
    const answer = await firstValueFrom(request);
    if (period !== this.period()) return;
    if (isOk(answer)) figure.set(answer.data ?? 0);
    else this.utils.showToast(answer.msg);
  }
}
