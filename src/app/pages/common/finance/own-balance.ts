import { inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { UserBalance } from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import { Utils } from '@/services/utils/utils';

/** The user's wallet as a page last loaded it. */
export class OwnBalance {
  private readonly finance = inject(FinanceService);
  private readonly utils = inject(Utils);
  private readonly latest = signal<UserBalance | undefined>(undefined);

  readonly figures = this.latest.asReadonly();

  /** Answers the new figures. After a refusal it answers nothing, and the earlier ones stay. */
  async load(): Promise<UserBalance | void> {
    this.utils.showLoading('努力加载中...');
    const answer = await firstValueFrom(this.finance.loadUserBalance());
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.utils.dismissLoading();
    this.latest.set(answer.data);
    return answer.data;
  }

  /** Shows a payout without asking the server again. */
  deduct(amount: number): void {
    this.latest.update((figures) => figures && { ...figures, usable: Utils.toDecimal(figures.usable - amount) });
  }
}
