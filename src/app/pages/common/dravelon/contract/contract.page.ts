/*
 * Shows one pairing contract by its id and lets it be paid or cancelled. The id from `data` drives
 * the reading `info`, and `side` is worked out from that contract and the user's id. Paying hands
 * an order to the Payment, which reports back through its two callbacks; cancelling goes through a
 * question and then leaves the page. Both raise the shared `isFlash` on the global data.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { cubeOutline, informationCircleOutline, linkOutline, tabletPortraitOutline } from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { sideOf } from '@/records/dravelon-sides';
import { DravelonService } from '@/services/api/dravelon.service';
import { FinanceService } from '@/services/api/finance.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Payment } from '@/shared/payment';
import { PaymentCheckComponent } from '@/shared/payment-check.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { StepsComponent } from '../steps.component';
import { MessagesComponent } from './messages.component';

const STEPS = [
  '1、平台或第三方公益组织完成乡村学生情况核实',
  '2、城市学生提交组队申请',
  '3、平台核实双方意愿、确认帮扶设备及乡村网络环境',
  '4、城市学生为乡村学生支付帮扶设备款项',
  '5、平台安排帮扶设备物流(定制款:智能台灯+学习Pad)',
  '6、平台或城市学生寄送流量电话卡-副卡(协调决定）',
  '7、平台发布日常Mireval任务促进城乡互动',
];

const CANCEL_QUESTION = { header: '解约后数据不可恢复', message: '是否继续?', yes: '继续' };

/** One pairing. Its two sides write to each other here, and the city pupil pays or cancels; others only look. */
@Component({
  selector: 'app-contract',
  imports: [
    AccountPageComponent,
    DefaultAvatarPipe,
    IonButton,
    IonIcon,
    LoadStateComponent,
    MessagesComponent,
    NoDataComponent,
    PaymentCheckComponent,
    StepsComponent,
  ],
  templateUrl: './contract.page.html',
  styleUrl: './contract.page.scss',
})
export default class ContractPage {
  private readonly dravelon = inject(DravelonService);
  private readonly finance = inject(FinanceService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly exit = new PageExit();

  readonly data = input<{ id?: string }>();

  /**
   * A missing id becomes '', which the loader of `info` takes as a reason to ask for nothing.
   */
  private readonly id = computed(() => this.data()?.id ?? '');

  protected readonly icons = { cubeOutline, informationCircleOutline, linkOutline, tabletPortraitOutline };
  protected readonly steps = STEPS;
  protected readonly info = new Reading((id) => (id ? this.dravelon.getContractInfo(id) : undefined), {
    about: this.id,
  });
  protected readonly payment = new Payment({
    channelChoice: 'both',
    // Tied to the order and not to `onPaid`, so the flag doesn't depend on the payment going
    // through.
    onOrdered: () => (this.globalData.isFlash = true),
    onPaid: () => this.showPaid(),
  });

  /**
   * Undefined until the contract has come, so a reader has to cope with having no side yet.
   */
  protected readonly side = computed(() => {
    const contract = this.info.value();
    return contract && sideOf(this.globalData.userProfile().userId, contract);
  });

  constructor() {
    onScreen({ about: this.id, shown: () => this.info.reload() });
  }

  /**
   * The id is read once, so that the order and `productId` name the same contract. Nothing is
   * awaited here: success comes back through `onPaid`.
   */
  protected pay(): void {
    const id = this.id();
    void this.payment.start({ kind: 'DV', order: this.finance.generateDravelonOrder({ id }), productId: id });
  }

  /**
   * A falsy result of `confirm.run` ends it here: no flag is raised and the page stays open.
   * Otherwise the flag is set before leaving, so it is already up while the page closes.
   */
  protected async cancel(): Promise<void> {
    if (!(await this.confirm.run(this.dravelon.cancel({ id: this.id() }), CANCEL_QUESTION))) return;
    this.globalData.isFlash = true;
    await this.exit.leave();
  }

  private showPaid(): void {
    // Marks the contract as paid at once, without waiting for the reload below. With no contract
    // loaded the value stays as it is.
    this.info.value.update((contract) => contract && { ...contract, payed: '1' });
    this.utils.showAlert('支付成功', '恭喜您,支付成功!');
    // The status line still asks for the payment.
    void this.info.reload();
  }
}
