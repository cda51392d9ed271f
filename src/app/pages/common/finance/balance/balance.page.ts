import { Component, DestroyRef, computed, effect, inject, signal, untracked } from '@angular/core';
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
import { firstValueFrom } from 'rxjs';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { MoneyPipe } from '@/pipes/money.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { isOk } from '@/records/api-response';
import { purchaseCycleName, type MemberInfo } from '@/records/membership';
import type { UserProfileInfo } from '@/records/user';
import { FinanceService } from '@/services/api/finance.service';
import { MembershipService } from '@/services/api/membership.service';
import { PageLinks, type PageName } from '@/services/core/page-link';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { PagedList } from '@/shared/lists/paged-list';
import { OneAtATime } from '@/shared/one-at-a-time';
import { latePayments } from '@/shared/payment';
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
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);
  private readonly memberships = inject(MembershipService);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly opening = new OneAtATime();
  private readonly isTablet = Utils.getCurrentOS().isTablet;
  protected readonly wallet = new OwnBalance();
  protected readonly log = new PagedList((query) => this.finance.loadUserBalanceLog(query), {
    orderByColumn: 'state,create_time',
  });

  private readonly profile = signal<UserProfileInfo | null>(null);
  protected readonly inForce = signal<MemberInfo[]>([]);

  protected readonly isAsker = computed(() => this.profile()?.kinds === 'STU');
  protected readonly parts = computed(() => {
    const figures = this.wallet.figures();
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
    const before = latePayments();
    effect(() => latePayments() === before || untracked(() => this.load()));
  }

  ionViewWillEnter(): void {
    this.load();
  }

  protected openMembership(): Promise<void> {
    return this.open(this.isTablet ? 'stuMembership' : 'membership', { showType: 1 });
  }

  private open(link: PageName, data = {}): Promise<void> {
    return this.opening.run(async () => {
      await this.links.open(link, data);
      // Beneath a modal the page is never left, and so never entered again.
      if (this.isTablet && !this.life.destroyed) this.load();
    });
  }

  private async callHelpConfirm(): Promise<void> {
    await this.opening.run(() => this.utils.confirm('客服电话', environment.serviceTel, '知道了', '7x24小时'));
  }

  protected load(): void {
    void this.loadMyMember();
    void this.wallet.load();
    this.log.reload();
  }

  private async loadMyMember(): Promise<void> {
    if (!this.profile()) await this.loadProfile();
    if (!this.isAsker()) return;
    const answer = await firstValueFrom(this.memberships.my({ state: '1' }));
    if (isOk(answer)) this.inForce.set(answer.data);
    else this.utils.showToast(answer.msg);
  }

  private async loadProfile(): Promise<void> {
    const answer = await firstValueFrom(this.users.getUserProfile('self'));
    if (isOk(answer)) this.profile.set(answer.data);
    else this.utils.showToast(answer.msg);
  }
}
