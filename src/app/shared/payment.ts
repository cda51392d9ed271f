import { DestroyRef, computed, effect, inject, signal } from '@angular/core';
import { Subject, firstValueFrom, map, timer } from 'rxjs';
import { isOk, isSilent, type ApiResponse, type Data, type Refusal } from '@/records/api-response';
import {
  isDebited,
  type FinanceOrder,
  type FinanceOrderKind,
  type PayChannel,
  type TradeNumber,
} from '@/records/finance';
import { FinanceService } from '@/services/api/finance.service';
import { isIos } from '@/services/core/device';
import { Engagement } from '@/services/core/engagement';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from './one-at-a-time';

const CONFIRM_AFTER_MS = 2000;
const MANUAL_CHECK_AFTER_MS = 2000;
const POLL_MS = 3000;
const MAYBE_PAID_TEXT = '支付没有收到答复，可能已经成功。请先到钱包核对，未扣款再重新支付。';

const PAUSED = { header: '支付确认', message: '微信通道暂停,确认使用支付宝吗？' };
const CHANNEL_CHOICES = {
  alipayOnly: { ...PAUSED, left: '取消', leftChannel: undefined },
  alipayOnlyNamingWechat: { ...PAUSED, left: '微信支付', leftChannel: undefined },
  both: { header: '选择支付方式', message: '当前支持 微信 或 支付宝', left: '微信支付', leftChannel: 'weixin' },
} as const;

export interface PaymentOptions {
  /** What is offered beside the balance; Alipay only unless given. */
  channelChoice?: keyof typeof CHANNEL_CHOICES;
  /** Shows a refused order as an alert under this header instead of as a toast. */
  refusalHeader?: string;
  onOrdered?(order: FinanceOrder): void;
  /** Runs once for an order, when the server has said that it is paid. The screen may have been left by then. */
  onPaid(order: FinanceOrder): void;
}

export interface Purchase {
  kind: FinanceOrderKind;
  /** The call that creates the order. */
  order: Answer<Data<FinanceOrder>>;
  productId?: string;
  /** Pays in this way at once, without offering the balance or a choice. */
  via?: { channel: PayChannel; qrcode: boolean };
}

/** One order on its way to being paid. */
interface Attempt extends Pick<Purchase, 'kind' | 'productId'> {
  order: FinanceOrder;
  tradeNumber: TradeNumber;
  payerId: string | null | undefined;
  /** Missing until one is chosen, and for a payment from the balance. */
  channel?: PayChannel;
  /** Once a payment app has had it or its code can be scanned, or after silence about a payment from the balance. */
  isUnsettled?: boolean;
  /** What the wallet held for spending before a payment from the balance. */
  usable?: number;
  /** Whether the wallet has shown since that nothing was paid. */
  wasUnpaid?: boolean;
  isPaid?: true;
}

/** Completes an order of which the server tells only the id. */
export function withAmount(call: Answer<Data<string | { id: string }>>, amount: number): Purchase['order'] {
  return call.pipe(
    map((answer) => {
      if (!isOk(answer)) return answer;
      return { ...answer, data: { id: typeof answer.data === 'object' ? answer.data.id : answer.data, amount } };
    }),
  );
}

/** Pays a screen's orders: from the balance, in a payment app or by a code. Only the server says that one is paid. */
export class Payment {
  private readonly finance = inject(FinanceService);
  private readonly globalData = inject(GlobalData);
  private readonly life = inject(DestroyRef);
  private readonly utils = inject(Utils);
  private readonly gate = new OneAtATime();
  private readonly checked = new Subject<void>();
  private latest?: Attempt;
  /** No signal: the effects of a covered page don't run, so the poll has to look for itself. */
  private isShown = true;

  private readonly progress = signal<{ codeUrl?: string; isPaid?: true }>({});
  /** Whose payment app has been silent for long. */
  private readonly overdue = signal<Attempt | undefined>(undefined);

  /** From the tap until the server has said how it went: before that, another order could be paid for the same thing. */
  readonly busy = this.gate.busy;
  /** The code to scan, while the latest order waits for that. */
  readonly codeUrl = computed(() => this.progress().codeUrl);
  readonly isPaid = computed(() => !!this.progress().isPaid);
  /** On iOS the user may be back without Alipay ever answering. `<app-payment-check>` then offers `checkPay`. */
  readonly awaitsCheck = computed(() => !!this.overdue());

  constructor(private readonly options: PaymentOptions) {
    this.life.onDestroy(inject(Engagement).begin(() => this.busy() || !!this.codeUrl()));
    effect((onCleanup) => {
      if (!this.codeUrl()) return;
      const poll = setInterval(() => this.isShown && void this.checkPay({ alerts: false }), POLL_MS);
      onCleanup(() => clearInterval(poll));
    });
  }

  /** Creates the order and leads through its payment. A double tap makes one order. */
  async start({ kind, order: call, productId, via }: Purchase): Promise<void> {
    await this.gate.run(async () => {
      if (await this.mayBePaid(this.latest)) return;
      const { refusalHeader, onOrdered } = this.options;
      const answer = await firstValueFrom(call);
      if (!isOk(answer))
        return refusalHeader ? this.utils.showAlert(refusalHeader, answer.msg) : this.utils.showToast(answer.msg);
      const order = answer.data;
      const attempt: Attempt = { kind, productId, order, tradeNumber: `${kind}${order.id}`, payerId: this.userId() };
      this.latest = attempt;
      this.progress.set({});
      this.overdue.set(undefined);
      onOrdered?.(order);
      if (this.life.destroyed) return;
      if (!via) return this.offerBalance(attempt);
      return via.qrcode ? this.showCode(attempt, via.channel) : this.payInApp(attempt, via.channel);
    });
  }

  /** Asks about the latest order, once it has a channel, and says so if it isn't paid. */
  async checkPay({ alerts = true } = {}): Promise<void> {
    if (this.latest?.channel) await this.check(this.latest, { alerts });
  }

  /** For a screen that shows codes, whenever it comes into view. */
  resume(): void {
    this.isShown = true;
  }

  /** For when it is covered: nothing is polled for a code that nobody sees. */
  pause(): void {
    this.isShown = false;
  }

  /**
   * Asks the server about an order that may be paid unheard: the first check may have had no answer, or come before the
   * money. One by hand even frees the screen for another order while the payment app still has this one.
   */
  private async mayBePaid(attempt: Attempt | undefined): Promise<boolean> {
    if (!attempt?.isUnsettled || attempt.isPaid) return false;
    const answer = await this.check(attempt);
    if (!answer || isOk(answer)) return !!answer;
    if (isSilent(answer)) {
      // Opened anew, the screen knows nothing of this order, and would let her pay for the same thing twice.
      this.utils.showAlert('提示', attempt.channel ? answer.msg : MAYBE_PAID_TEXT);
      return true;
    }
    // A server may look for the money in the payment apps alone. One from the balance is missing in the wallet.
    const isPaid = attempt.channel ? false : isDebited(attempt.order.amount, attempt.usable, await this.readUsable());
    if (isPaid === false) attempt.wasUnpaid = true;
    // What has gone since may be the price of something else.
    else if (isPaid && !attempt.wasUnpaid) this.succeed(attempt);
    else {
      // Once she has been told, the choice is hers.
      attempt.isUnsettled = false;
      this.utils.showAlert('提示', MAYBE_PAID_TEXT);
    }
    return isPaid !== false;
  }

  private async readUsable(): Promise<number | undefined> {
    const answer = await firstValueFrom(this.finance.loadUserBalance());
    return isOk(answer) ? answer.data.usable : undefined;
  }

  private async offerBalance(attempt: Attempt): Promise<void> {
    const { id, amount } = attempt.order;
    const usable = this.readUsable();
    const isEnough = isOk(await firstValueFrom(this.finance.isEnough({ amount })));
    if (this.life.destroyed) return;
    const choice = isEnough
      ? await this.utils.choose('余额支付确认', '您是否使用余额支付?', '确认', '微信或支付宝')
      : 'no';
    if (!choice) return;
    if (choice === 'yes') {
      attempt.usable = await usable;
      const orderType = attempt.kind === 'BG' ? 'BG' : undefined;
      const answer = await firstValueFrom(this.finance.balancePay({ orderId: id, orderType }));
      if (isOk(answer)) return this.succeed(attempt);
      if (isSilent(answer)) {
        // Who takes a payment for failed that went through unanswered pays for the same thing again.
        attempt.isUnsettled = true;
        if (await this.mayBePaid(attempt)) return;
      }
      this.utils.showToast(answer.msg);
    }
    return this.offerChannels(attempt);
  }

  private async offerChannels(attempt: Attempt): Promise<void> {
    const { header, message, left, leftChannel } = CHANNEL_CHOICES[this.options.channelChoice ?? 'alipayOnly'];
    const choice = await this.utils.choose(header, message, '支付宝支付', left);
    const channel = choice && (choice === 'yes' ? 'alipay' : leftChannel);
    if (channel) return this.payInApp(attempt, channel);
  }

  private async payInApp(attempt: Attempt, channel: PayChannel): Promise<void> {
    attempt.channel = channel;
    attempt.isUnsettled = true;
    if (channel === 'alipay' && isIos())
      setTimeout(() => this.busy() && this.overdue.set(attempt), MANUAL_CHECK_AFTER_MS);
    const request = { out_trade_no: attempt.tradeNumber, product_id: attempt.productId, amount: attempt.order.amount };
    const payment = channel === 'alipay' ? this.finance.alipayPayment(request) : this.finance.wxPayment(request);
    const answered = firstValueFrom<unknown>(payment).then((answer) => {
      this.withdrawCheck(attempt);
      if (isRefusal(answer)) {
        if (isSilent(answer)) return this.utils.showAlert('提示', answer.msg);
        // The confirmation follows all the same: the reason may be that the order is paid already.
        this.utils.showToast(answer.msg);
      }
      return this.askHowItWent(attempt);
    });
    // A check by hand frees the screen from a payment app that never answers.
    await Promise.race([answered, firstValueFrom(this.checked)]);
  }

  private async askHowItWent(attempt: Attempt): Promise<void> {
    await firstValueFrom(timer(CONFIRM_AFTER_MS));
    if (attempt.payerId !== this.userId() || attempt.isPaid) return;
    const alerts = await this.utils.confirm('支付确认', '支付过程是否顺利?', '支付成功', '支付失败');
    await this.check(attempt, { alerts });
  }

  private async showCode(attempt: Attempt, channel: PayChannel): Promise<void> {
    attempt.channel = channel;
    const request = { amount: attempt.order.amount, channel, orderId: attempt.tradeNumber };
    const answer = await firstValueFrom(this.finance.unifiedQR(request));
    if (!isOk(answer)) return this.utils.showAlert('提示', answer.msg);
    attempt.tradeNumber = answer.data.orderId;
    attempt.isUnsettled = true;
    this.progress.set({ codeUrl: answer.data.codeUrl });
  }

  /** Answers what the server says, or nothing to another user. */
  private async check(attempt: Attempt, { alerts = false } = {}): Promise<ApiResponse | undefined> {
    if (attempt.payerId !== this.userId()) return undefined;
    // The server finds a payment from the balance too, but knows no name for that channel.
    const { tradeNumber: orderId, channel = 'alipay' } = attempt;
    const answer = await firstValueFrom(this.finance.checkPay({ orderId, channel }));
    if (attempt === this.latest && !isSilent(answer)) {
      this.withdrawCheck(attempt);
      this.checked.next();
    }
    if (isOk(answer)) this.succeed(attempt);
    else if (alerts) this.utils.showAlert(isSilent(answer) ? '提示' : '支付失败', answer.msg);
    return answer;
  }

  private withdrawCheck(attempt: Attempt): void {
    this.overdue.update((overdue) => (overdue === attempt ? undefined : overdue));
  }

  private succeed(attempt: Attempt): void {
    if (attempt.isPaid) return;
    attempt.isPaid = true;
    // A late answer about an earlier order must not take the code of the latest away.
    if (attempt === this.latest) this.progress.set({ isPaid: true });
    this.options.onPaid(attempt.order);
    // What lies beneath a screen that has closed meanwhile has no other way to hear.
    if (this.life.destroyed) this.globalData.isFlash = true;
  }

  private userId() {
    return this.globalData.userProfile().userId;
  }
}

/** Tells the server's no from whatever a payment app answers. */
function isRefusal(answer: unknown): answer is Refusal {
  const { code, msg } = Object(answer) as Partial<Refusal>;
  return typeof code === 'number' && msg !== undefined;
}
