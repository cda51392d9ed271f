import { inject } from '@angular/core';
import type { Data } from '@/records/api-response';
import type { UserBalance } from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import { Utils } from '@/services/utils/utils';
import { Reading } from '@/shared/reading';

/** The sums of the user's wallet. */
export class OwnBalance extends Reading<Data<UserBalance>> {
  constructor() {
    const finance = inject(FinanceService);
    super(() => finance.loadUserBalance());
  }

  /** In the background for news, or the indicator would lie over whatever the user has open. */
  override async reload({ inBackground = false } = {}): Promise<UserBalance | undefined> {
    // A load that overtakes another takes over its indicator.
    if (!inBackground && !this.isLoading()) this.utils.showLoading('努力加载中...');
    const figures = await super.reload();
    if (figures) this.utils.dismissLoading();
    return figures;
  }

  /** Shows a payout without asking the server again. */
  deduct(amount: number): void {
    this.value.update((figures) => figures && { ...figures, usable: Utils.toDecimal(figures.usable - amount) });
  }
}
