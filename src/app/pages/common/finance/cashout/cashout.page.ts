import { Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { MoneyPipe } from '@/pipes/money.pipe';
import { isOk, isSilent } from '@/records/api-response';
import { FinanceService } from '@/services/api/finance.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { TextModelDirective } from '@/shared/text-model.directive';
import { AmountFieldComponent } from '../amount-field.component';
import { OwnBalance } from '../own-balance';

const MAYBE_DONE_TEXT = '提现可能已受理，请以可提现余额为准；原样重试不会重复提现。';

/** Has usable money paid out to the user's Alipay account. */
@Component({
  selector: 'app-cashout',
  imports: [AccountPageComponent, AmountFieldComponent, IonButton, IonIcon, MoneyPipe, TextModelDirective],
  templateUrl: './cashout.page.html',
  styleUrl: './cashout.page.scss',
})
export default class CashoutPage {
  private readonly finance = inject(FinanceService);
  private readonly utils = inject(Utils);
  private readonly exit = new PageExit();
  private readonly wallet = new OwnBalance();
  protected readonly sending = new OneAtATime();

  readonly data = input<{ userId?: string }>({});

  protected readonly amount = signal('0');
  protected readonly accNo = signal('');
  protected readonly accNo2 = signal('');
  protected readonly accName = signal('');

  protected readonly usable = computed(() => this.wallet.value()?.usable);
  protected readonly quickAmounts = computed(() => [
    { text: '一半', amount: Utils.toDecimal((this.usable() ?? 0) / 2) },
    { text: '全部', amount: Utils.toDecimal(this.usable()) },
  ]);

  /** An amount that may be on its way. Lowered to what is left by now, it would be paid out in addition. */
  private unanswered?: number;

  protected readonly noticeIcon = alertCircleOutline;

  constructor() {
    onScreen({ shown: () => this.fillIn(), engages: () => true });
  }

  protected async cashoutReq(): Promise<void> {
    const asked = Number(this.amount());
    if (!(asked > 0)) return this.utils.showAlert('提示', '请输入正确的金额!');
    const isRetry = asked === this.unanswered;
    const amount = isRetry ? asked : Math.min(asked, this.usable() ?? asked);
    if (amount < asked) this.amount.set(String(amount));
    const [accNo, accName] = [this.accNo(), this.accName()];
    if (!accNo || accNo !== this.accNo2()) return this.utils.showAlert('提示', '两次提现账号输入不一致!');
    await this.sending.run(async () => {
      const userId = this.data().userId ?? null;
      const answer = await firstValueFrom(this.finance.cashout({ userId, amount, accType: 'alipay', accNo, accName }));
      this.unanswered = isSilent(answer) ? amount : undefined;
      if (isSilent(answer)) {
        // The money may be gone all the same: the user sees that before trying again.
        await this.wallet.reload();
        return this.utils.showAlert('提示', answer.msg + MAYBE_DONE_TEXT);
      }
      if (!isOk(answer)) return this.utils.showAlert('提示', answer.msg);
      if (!isRetry) this.wallet.deduct(amount);
      await this.exit.leave();
      this.utils.showAlert('提示', '提现成功,支付宝将收0.6%手续费，实际金额以到账为准！');
    });
  }

  private async fillIn(): Promise<void> {
    const figures = await this.wallet.reload();
    if (!figures) return;
    this.accNo.set(figures.bindingNo ?? '');
    this.accNo2.set(figures.bindingNo ?? '');
    this.accName.set(figures.bindingName ?? '');
  }
}
