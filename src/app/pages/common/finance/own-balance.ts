import { inject, signal } from '@angular/core';
import type { UserBalance } from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import { Utils } from '@/services/utils/utils';
import { LatestRead } from '@/shared/lists/latest-read';

/** The user's wallet as a page last loaded it. */
export class OwnBalance {
  private readonly finance = inject(FinanceService);
  private readonly utils = inject(Utils);
  private readonly latest = signal<UserBalance | undefined>(undefined);
  private readonly read = new LatestRead();

  readonly figures = this.latest.asReadonly();
  readonly state = this.read.state;
  readonly failure = this.read.failure;

  /** Answers the new figures. After a refusal it answers nothing, and the earlier ones stay. */
  async load(): Promise<UserBalance | undefined> {
    // A load that overtakes another takes over its indicator.
    if (this.state() !== 'loading') this.utils.showLoading('努力加载中...');
    const answer = await this.read.run(this.finance.loadUserBalance());
    if (!answer) return undefined;
    this.utils.dismissLoading();
    this.latest.set(answer.data);
    return answer.data;
  }

  /** Shows a payout without asking the server again. */
  deduct(amount: number): void {
    this.latest.update((figures) => figures && { ...figures, usable: Utils.toDecimal(figures.usable - amount) });
  }
}
