import { Component, ElementRef, afterRenderEffect, computed, inject, input, signal, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { bulbOutline, checkmarkDoneOutline, logoAlipay, logoWechat, qrCodeOutline } from 'ionicons/icons';
import { numberOf } from '@/basics/number-text';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { QrCodeComponent } from '@/components/qr-code/qr-code.component';
import { MoneyPipe } from '@/pipes/money.pipe';
import { MAX_DEPOSIT, type Deposit, type PayChannel } from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import { isSimulatedPayment } from '@/services/native/plugins/simulated-payment';
import { Utils } from '@/services/utils/utils';
import { Payment, withAmount } from '@/shared/payment';
import { PaymentCheckComponent } from '@/shared/payment-check.component';
import { onScreen } from '@/shared/screen/on-screen';
import { AmountFieldComponent } from '../amount-field.component';

const PRODUCT_ID = 'CZ0001';
const CHANNEL_TIPS = '充值后归频道所有，供频道成员提问使用，不会进入您的钱包。';
const QUICK_AMOUNTS = [50, 100, 200, 500].map((amount) => ({ text: String(amount), amount }));
/** One slash, and no second that would make it another site's address. */
const APP_PATH = /^\/(?![/\\])/;

export interface DepositQuery extends Pick<Deposit, 'userType' | 'userId'> {
  /** Why the user has been sent here. */
  tips?: string;
  /** Where the back button leads instead of to the page beneath. */
  backUrl?: string;
}

/** Tops up the user's wallet, or a channel's. */
@Component({
  selector: 'app-deposit',
  imports: [
    AccountPageComponent,
    AmountFieldComponent,
    IonButton,
    IonIcon,
    IonRadio,
    IonRadioGroup,
    IonToggle,
    MoneyPipe,
    PaymentCheckComponent,
    QrCodeComponent,
  ],
  templateUrl: './deposit.page.html',
  styleUrl: './deposit.page.scss',
})
export default class DepositPage {
  private readonly finance = inject(FinanceService);
  private readonly nav = inject(NavController);
  private readonly router = inject(Router);
  private readonly utils = inject(Utils);
  protected readonly payment = new Payment({
    refusalHeader: '提示',
    onPaid: ({ amount }) => this.paidAmount.set(amount),
  });

  readonly data = input<DepositQuery>({});
  private readonly outcome = viewChild<ElementRef<HTMLElement>>('outcome');

  protected readonly amount = signal('100');
  protected readonly channel = signal<PayChannel>('alipay');
  protected readonly qrcode = signal(false);
  /** What the latest payment brought. The field may hold another sum by then. */
  protected readonly paidAmount = signal(0);
  private modifyFlag: 'yes' | '' = '';

  protected readonly isForChannel = computed(() => this.data().userType === 'CHL');
  /** For a channel not the link's own words, which could hide whose money it will be. */
  protected readonly tips = computed(() => (this.isForChannel() ? CHANNEL_TIPS : this.data().tips));
  protected readonly goBack = computed(() => {
    const { backUrl = '' } = this.data();
    return APP_PATH.test(backUrl) ? () => this.returnTo(backUrl) : undefined;
  });

  protected readonly quickAmounts = QUICK_AMOUNTS;
  protected readonly icons = { bulbOutline, checkmarkDoneOutline, logoAlipay, logoWechat, qrCodeOutline };
  protected readonly isSimulatedPayment = isSimulatedPayment;

  constructor() {
    // The code and the done mark appear below the form, which alone fills a small screen.
    afterRenderEffect(() => this.outcome()?.nativeElement.scrollIntoView({ block: 'nearest' }));
    onScreen({
      running: () => {
        this.modifyFlag = '';
        this.payment.resume();
        return () => this.payment.pause();
      },
      engages: () => true,
    });
  }

  protected async depositReq(): Promise<void> {
    const amount = numberOf(this.amount()) ?? 0;
    if (amount > MAX_DEPOSIT) return this.utils.showAlert('提示', '您一次充值金额过大，建议多次按需充值');
    if (!(amount > 0)) return this.utils.showAlert('提示', '请输入正确的充值金额');
    this.modifyFlag = 'yes';
    const { userType, userId } = this.data();
    const channel = this.channel();
    const order = withAmount(this.finance.deposit({ userType, userId, amount, channel }), amount);
    await this.payment.start({ kind: 'CZ', order, productId: PRODUCT_ID, via: { channel, qrcode: this.qrcode() } });
  }

  private returnTo(backUrl: string): void {
    const target = this.router.parseUrl(backUrl);
    target.queryParams = { ...target.queryParams, modifyFlag: this.modifyFlag };
    void this.nav.navigateBack(target, { replaceUrl: true });
  }
}
