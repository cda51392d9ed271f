import { Injectable, inject } from '@angular/core';
import { switchMap, type Observable } from 'rxjs';
import { isOk, type Data, type Once, type Page, type PageQuery, type Refusal } from '@/records/api-response';
import type {
  BalanceLogEntry,
  BalancePayment,
  Cashout,
  Deposit,
  FinanceOrder,
  PayRequest,
  PaymentCheck,
  PaymentCode,
  SummaryPeriod,
  UserBalance,
  WechatPayParameters,
} from '@/records/finance';
import { HttpService } from '@/services/core/http.service';
import type { MemberPurchase } from '@/records/membership';
import { Alipay, type AlipayOutcome } from '@/services/native/plugins/alipay-plugin';
import { SimulatedPayment } from '@/services/native/plugins/simulated-payment';
import { Wechat } from '@/services/native/plugins/wechat-plugin';

const PAYMENT_STARTED = { code: 1, message: '发起支付' } as const;

/** The wallet, the orders that are paid from it or in a payment app, and those payments. */
@Injectable({ providedIn: 'root' })
export class FinanceService {
  private readonly http = inject(HttpService);
  private readonly simulated = inject(SimulatedPayment);

  loadUserBalance = () => this.http.get<Data<UserBalance>>('/velko/finance/loadUserBalance');
  loadUserBalanceLog = (query: PageQuery) =>
    this.http.get<Page<BalanceLogEntry>>('/velko/finance/loadUserBalanceLog', { ...query, userId: '' });
  incomeSummary = (body: SummaryPeriod) => this.http.sum('/velko/finance/incomeSummary', body);
  deposit = (body: Deposit) => this.http.post<Data<{ id: string }>>('/velko/finance/deposit', body);
  cashout = (body: Once<Cashout>) => this.http.post('/velko/finance/cashout', body);

  buyMembership = (body: MemberPurchase) => this.http.post<Data<FinanceOrder>>('/velko/member/buy', body);
  refundMembership = (body: { id: string }) => this.http.post('/velko/member/refund', body);
  deleteMembership = (body: { id: string }) => this.http.post('/velko/member/delete', body);
  generateDravelonOrder = (body: { id: string }) =>
    this.http.post<Data<FinanceOrder>>('/velko/dravelonContract/generateOrder', body);

  /** Agrees when the balance covers the amount. */
  isEnough = (body: { amount: number }) => this.http.post('/velko/finance/isEnough', body);
  balancePay = (body: BalancePayment) => this.http.post('/velko/finance/balancePay', body);
  unifiedQR = (body: PaymentCheck & { amount: number }) =>
    this.http.post<Data<PaymentCode>>('/velko/finance/unifiedQR', body);
  wxUnifiedOrder = (body: PayRequest) => this.http.post<Data<WechatPayParameters>>('/velko/wx/unifiedOrder/app', body);
  alipayUnifiedOrder = (body: PayRequest) =>
    this.http.post<Data<{ orderUrl: string }>>('/velko/finance/alipayUnifiedOrder', body);
  /** Agrees once the money has arrived. Nothing that a payment app says counts as proof. */
  checkPay = (body: PaymentCheck) => this.http.post('/velko/finance/checkPay', body);

  /** Hands the order to WeChat and does not wait for it. The simulated payment is waited for: it lies over the app. */
  wxPayment(request: PayRequest): Observable<Refusal | typeof PAYMENT_STARTED> {
    return this.wxUnifiedOrder(request).pipe(
      switchMap(async (answer) => {
        if (!isOk(answer)) return answer;
        const { data } = answer;
        if (data.payUrl && this.simulated.takes(data.payUrl)) await this.simulated.pay(data.payUrl);
        else Wechat.pay(data.packageVal ? { ...data, package: data.packageVal } : data).catch(() => undefined);
        return PAYMENT_STARTED;
      }),
    );
  }

  /** Hands the order to Alipay, and answers with whatever Alipay says in the end. */
  alipayPayment(request: PayRequest): Observable<Refusal | AlipayOutcome> {
    return this.alipayUnifiedOrder(request).pipe(
      switchMap(async (answer) => {
        if (!isOk(answer)) return answer;
        const { orderUrl } = answer.data;
        if (this.simulated.takes(orderUrl)) return this.simulated.pay(orderUrl).then(() => ({}));
        return Alipay.pay(orderUrl).catch((failure: AlipayOutcome) => failure);
      }),
    );
  }
}
