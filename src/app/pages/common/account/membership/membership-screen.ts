import { Directive, computed, inject, input, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { tap } from 'rxjs';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { isOk } from '@/records/api-response';
import type { MemberInfo, MemberPurchase } from '@/records/membership';
import { FinanceService } from '@/services/api/finance.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Payment } from '@/shared/payment';
import { PaymentCheckComponent } from '@/shared/payment-check.component';
import { onScreen } from '@/shared/screen/on-screen';
import { MEMBERSHIP_WORDING } from './membership-wording';
import { PlanSearch, type PlanOffer } from './plans/plan-search';
import { PlanSearchComponent } from './plans/plan-search.component';
import { OwnPurchases } from './purchases/own-purchases';
import { PurchaseCardComponent } from './purchases/purchase-card.component';

export const MEMBERSHIP_IMPORTS = [
  IonContent,
  LoadStateComponent,
  NoDataComponent,
  PageHeaderComponent,
  PaymentCheckComponent,
  PlanSearchComponent,
  PurchaseCardComponent,
  TextTabsComponent,
];

/** The `showType` with which an opener asks for the purchases. */
const PURCHASES_TAB = 1;

/** What the membership pages of both layouts do: buy, pay, renew, refund and delete. */
@Directive()
export abstract class MembershipScreen {
  private readonly finance = inject(FinanceService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  protected readonly wording = inject(MEMBERSHIP_WORDING);
  private readonly confirm = new Confirm();
  private readonly renewing = new OneAtATime();
  protected readonly payment = new Payment({
    channelChoice: this.wording.channelChoice,
    onOrdered: () => this.noteChange(),
    onPaid: () => {
      this.showType.set('purchases');
      this.noteChange();
    },
  });
  protected readonly purchases = new OwnPurchases();
  protected readonly search = new PlanSearch(this.purchases);

  readonly data = input<{ showType?: number | string }>({});

  // Apart from the input, which is set again on the way back from the labels.
  private readonly askedTab = computed(() => (Number(this.data().showType) === PURCHASES_TAB ? 'purchases' : 'search'));
  protected readonly showType = linkedSignal(this.askedTab);

  constructor() {
    onScreen(() => {
      void this.loadMyMember();
      void this.search.followed.reload();
    });
  }

  protected async loadMyMember(): Promise<void> {
    if ((await this.purchases.reload())?.length === 0) this.showType.set('search');
  }

  protected buyPlan({ id, title, answererNum, chosen }: PlanOffer): void {
    if (!chosen) return this.utils.showAlert('提示', '请选择一个套餐计划');
    const price = { cycleType: chosen.cycle, initialPrice: chosen.price1, price: chosen.price2 };
    this.buyMembership({ memId: id, memTitle: title, answererNum, ...price }, '0');
  }

  /** For a purchase that awaits its payment, the server answers the order that it made before. */
  protected buyMembership(terms: Omit<MemberPurchase, 'renewFlag'>, renewFlag: MemberPurchase['renewFlag']): void {
    const { memId, memTitle, answererNum, cycleType, initialPrice, price } = terms;
    const body = { memId, memTitle, answererNum, cycleType, initialPrice, price, renewFlag };
    // Another device may have been quicker.
    const order = this.finance.buyMembership(body).pipe(tap((answer) => isOk(answer) || void this.loadMyMember()));
    void this.payment.start({ kind: renewFlag === '1' ? 'RN' : 'BY', order });
  }

  protected async renew(purchase: MemberInfo): Promise<void> {
    if (await this.renewing.run(() => this.utils.confirm('续费确认', '您确认续费吗?')))
      this.buyMembership(purchase, '1');
  }

  protected async refund({ id, refundable }: MemberInfo): Promise<void> {
    const sum = refundable === undefined ? '' : `套餐内的提问按笔扣费，现在可退${refundable}元。`;
    const isRefunded = await this.confirm.run(this.finance.refundMembership({ id }), {
      header: '退费确认',
      message: `${sum}会员生效15天后，退费将收取一笔手续费，您确认退费吗?`,
      success: null,
      refusalHeader: this.wording.refundRefusalHeader,
    });
    // After a refusal too: another device may have been quicker.
    if (!isRefunded) return void this.loadMyMember();
    this.purchases.markRefunded(id);
    this.noteChange();
    this.utils.showAlert('提示', this.wording.refunded);
  }

  protected async deleteMembership({ id }: MemberInfo): Promise<void> {
    const request = this.finance.deleteMembership({ id });
    await this.confirm.run(request, { message: '您确认删除吗?', success: null });
    await this.loadMyMember();
  }

  /** This page follows it too. */
  private noteChange(): void {
    this.globalData.isFlash = true;
  }
}
