import { Component, computed, inject, input, linkedSignal, signal, type Signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { numberOf } from '@/basics/number-text';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { MoneyPipe } from '@/pipes/money.pipe';
import { isOk, isSilent, type ApiResponse } from '@/records/api-response';
import { isDebited } from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { TextModelDirective } from '@/shared/text-model.directive';
import { Wish } from '@/shared/wish';
import { AmountFieldComponent } from '../amount-field.component';
import { OwnBalance } from '../own-balance';

const MAYBE_DONE_TEXT = '提现可能已受理，请先核对交易流水，未受理再重试。';

/** A field that holds what is known, until the user has typed something else. */
const filledWith = (known: Signal<string>) =>
  linkedSignal<string, string>({
    source: known,
    computation: (now, before) => (before && before.value !== before.source ? before.value : now),
  });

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
  private readonly wish = new Wish();
  protected readonly sending = new OneAtATime();

  readonly data = input<{ userId?: string }>({});

  protected readonly amount = signal('0');
  private readonly boundNo = computed(() => this.wallet.value()?.bindingNo ?? '');
  private readonly boundName = computed(() => this.wallet.value()?.bindingName ?? '');
  protected readonly accNo = filledWith(this.boundNo);
  protected readonly accNo2 = filledWith(this.boundNo);
  protected readonly accName = filledWith(this.boundName);

  protected readonly usable = computed(() => this.wallet.value()?.usable);
  protected readonly quickAmounts = computed(() => [
    { text: '一半', amount: Utils.toDecimal((this.usable() ?? 0) / 2) },
    { text: '全部', amount: Utils.toDecimal(this.usable()) },
  ]);

  protected readonly noticeIcon = alertCircleOutline;

  constructor() {
    onScreen({ shown: () => this.load(), engages: () => true });
  }

  protected async cashoutReq(): Promise<void> {
    const amount = numberOf(this.amount()) ?? 0;
    if (!(amount > 0)) return this.utils.showAlert('提示', '请输入正确的金额!');
    const [accNo, accName] = [this.accNo(), this.accName()];
    const request = { userId: this.data().userId ?? null, amount, accType: 'alipay' as const, accNo, accName };
    const usable = this.usable();
    // Lowered to what is left by now, an amount that may be on its way would be paid out in addition.
    if (usable !== undefined && amount > usable && !this.wish.isUnanswered(request)) {
      request.amount = usable;
      this.amount.set(String(usable));
    }
    if (!accNo || accNo !== this.accNo2()) return this.utils.showAlert('提示', '两次提现账号输入不一致!');
    await this.sending.run(async () => {
      const findDone = () => this.findPaid(request.amount, usable);
      const answer = await firstValueFrom(this.wish.post(this.finance.cashout, request, { findDone }));
      if (!isOk(answer)) return this.utils.showAlert('提示', answer.msg + (isSilent(answer) ? MAYBE_DONE_TEXT : ''));
      if (this.usable() === usable) this.wallet.deduct(request.amount);
      await this.exit.leave();
      this.utils.showAlert('提示', '提现成功,支付宝将收0.6%手续费，实际金额以到账为准！');
    });
  }

  /** The money that is left tells whether a silent cash-out went through. */
  private async findPaid(amount: number, before?: number): Promise<ApiResponse | undefined> {
    const answer = await firstValueFrom(this.finance.loadUserBalance());
    if (!isOk(answer)) return answer;
    this.wallet.value.set(answer.data);
    return isDebited(amount, before, this.usable()) ? { code: 200 } : undefined;
  }

  private async load(): Promise<void> {
    if (!(await this.wallet.reload())) return;
    const silent = await this.wish.look();
    if (silent && isOk(silent)) this.amount.set('0');
  }
}
