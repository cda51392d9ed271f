import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  addCircleOutline,
  alertCircleOutline,
  cashOutline,
  chatbubblesOutline,
  chevronForwardOutline,
  headsetOutline,
  walletOutline,
} from 'ionicons/icons';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { MoneyPipe } from '@/pipes/money.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { purchaseCycleName } from '@/records/membership';
import { FinanceService } from '@/services/api/finance.service';
import { MembershipService } from '@/services/api/membership.service';
import { PageLinks, type DataOf, type PageName } from '@/services/core/page-link';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { PagedList } from '@/shared/lists/paged-list';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading, withRetry } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { environment } from '@env/environment';
import { OwnBalance } from '../own-balance';

/** The wallet: its sums, its log, and the ways to top up, cash out and see the memberships. */
@Component({
  selector: 'app-balance',
  imports: [AccountPageComponent, IonIcon, ListEndComponent, LoadStateComponent, MoneyPipe, RelativeTimePipe],
  templateUrl: './balance.page.html',
  styleUrl: './balance.page.scss',
})
export default class BalancePage {
  private readonly finance = inject(FinanceService);
  private readonly links = inject(PageLinks);
  private readonly memberships = inject(MembershipService);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly opening = new OneAtATime();
  private readonly isTablet = Utils.getCurrentOS().isTablet;
  protected readonly wallet = new OwnBalance();
  protected readonly reading = withRetry(this.wallet, () => this.load());
  protected readonly log = new PagedList((query) => this.finance.loadUserBalanceLog(query), {
    orderByColumn: 'state,create_time',
  });

  private readonly profile = new Reading(() => this.users.getUserProfile('self'));
  private readonly purchases = new Reading(() => this.memberships.my({ state: '1' }));

  protected readonly inForce = computed(() => this.purchases.value() ?? []);
  protected readonly isAsker = computed(() => this.profile.value()?.kinds === 'STU');
  protected readonly parts = computed(() => {
    const figures = this.wallet.value();
    return [
      { text: '可用', amount: figures?.usable },
      { text: '冻结', amount: figures?.frozen },
      { text: '在途', amount: figures?.onway },
    ];
  });

  protected readonly actions = [
    { text: '充值', icon: addCircleOutline, run: () => this.open('deposit') },
    { text: '提现', icon: cashOutline, run: () => this.open('cashout') },
    { text: '客服', icon: headsetOutline, run: () => this.callHelpConfirm() },
  ];
  protected readonly icons = { alertCircleOutline, chatbubblesOutline, chevronForwardOutline, walletOutline };
  protected readonly purchaseCycleName = purchaseCycleName;

  constructor() {
    onScreen({ shown: () => this.load(), changed: () => this.load({ inBackground: true }) });
  }

  protected openMembership(): Promise<void> {
    return this.open(this.isTablet ? 'stuMembership' : 'membership', { showType: 1 });
  }

  private open(link: PageName, data: DataOf<'membership'> = {}): Promise<void> {
    return this.opening.run(() => this.links.open(link, data));
  }

  private async callHelpConfirm(): Promise<void> {
    await this.opening.run(() => this.utils.confirm('客服电话', environment.serviceTel, '知道了', '7x24小时'));
  }

  private load(how?: { inBackground: boolean }): void {
    void this.loadMyMember();
    void this.wallet.reload(how);
    this.log.reload();
  }

  private async loadMyMember(): Promise<void> {
    if (!this.profile.value()) await this.profile.reload();
    if (this.isAsker()) await this.purchases.reload();
  }
}
