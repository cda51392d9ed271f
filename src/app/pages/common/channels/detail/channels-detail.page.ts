import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { walletOutline } from 'ionicons/icons';
import { tap } from 'rxjs';
import { nameOf, parseString } from '@/basics/values';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk, type ApiResponse, type Data, type Page } from '@/records/api-response';
import type { ChannelInfo, ChannelLabelInfo } from '@/records/channel';
import type { QuestionInfo } from '@/records/question';
import { ChannelService } from '@/services/api/channel.service';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { PagedList } from '@/shared/lists/paged-list';
import { RichTextDirective } from '@/shared/rich-text.directive';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks, reloadOnReturn } from '../channel-links';
import { Latest } from '../latest';
import type { Role } from '../member-rows';
import { PriceGridComponent } from '../price-grid.component';
import { readPriceRow } from '../price-rows';
import { MemberList } from './member-list';
import { MembersComponent } from './members.component';
import { QuestionsComponent } from './questions.component';

type Tab = 'question' | 'detail' | Role;

const AUDIT_RULES = { '00': '加入无需审核', '01': '学生需审核', '10': '老师需审核', '11': '学生与老师均需审核' };

const counted = (text: string, count?: number, quota?: number) => (count ? `${text}(${count}/${quota})` : text);

/** One channel with its questions, prices and members, and what the viewer can do about it. */
@Component({
  selector: 'app-channels-detail',
  imports: [
    DefaultPicPipe,
    IonButton,
    IonContent,
    IonIcon,
    LoadStateComponent,
    MembersComponent,
    PageHeaderComponent,
    PriceGridComponent,
    QuestionsComponent,
    RichTextDirective,
    TextTabsComponent,
  ],
  templateUrl: './channels-detail.page.html',
  styleUrl: './channels-detail.page.scss',
})
export default class ChannelsDetailPage {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  private readonly globalData = inject(GlobalData);
  private readonly questions = inject(QuestionsService);
  private readonly utils = inject(Utils);
  private readonly confirm = new Confirm();
  private readonly links = new ChannelLinks();

  readonly data = input<{ channelCode?: string }>({});
  private readonly channelCode = computed(() => parseString(this.data().channelCode));

  protected readonly info = new Latest<Data<ChannelInfo>>();
  protected readonly prices = new Latest<Data<ChannelLabelInfo[]>>();
  protected readonly members = {
    stu: new MemberList('stu', this.channelCode),
    tea: new MemberList('tea', this.channelCode),
  };
  protected readonly questionList = new PagedList<QuestionInfo>((query) =>
    this.questions
      .loadChannelPage({ ...query, channelCode: this.channelCode() })
      .pipe(tap((answer) => this.chooseFirstTab(answer))),
  );
  protected readonly model = signal<Tab | undefined>(undefined);

  protected readonly channel = computed(() => this.info.answer()?.data);
  protected readonly priceList = computed(() => this.prices.answer()?.data.map(readPriceRow) ?? []);
  protected readonly isOwner = computed(() => String(this.channel()?.userId) === this.globalData.userProfile().userId);
  protected readonly joined = computed(() => this.members.stu.holdsUser() || this.members.tea.holdsUser());
  protected readonly mayApply = computed(() => this.members.stu.hasAnswered() && this.members.tea.hasAnswered());
  protected readonly auditRule = computed(() =>
    nameOf(AUDIT_RULES, this.channel()?.verifyFlag, '频道只为聚合志同道合的自己人'),
  );
  protected readonly tabs = computed((): Record<Tab, string> => ({
    question: this.questionList.rows().length ? '提问' : '',
    detail: '详情',
    stu: counted('学生', this.channel()?.askerCount, this.channel()?.askerQuota),
    tea: counted('老师', this.channel()?.answererCount, this.channel()?.answererQuota),
  }));

  protected readonly walletIcon = walletOutline;

  constructor() {
    hideTabsWhileShown();
    reloadOnReturn(() => this.channelCode() && this.freshData());
    // The router keeps this page when only the query changes.
    effect(() => this.channelCode() && untracked(() => this.openChannel()));
  }

  protected freshData(): void {
    this.loadCard();
    for (const list of [this.questionList, this.members.stu, this.members.tea]) list.reload();
  }

  protected editChannel(): void {
    void this.links.openInstead('channelsEdit', { channelCode: this.channelCode(), id: this.channelCode() });
  }

  protected goApply(): void {
    void this.links.openInstead('channelsApply', { channelCode: this.channelCode() });
  }

  protected goAudit(userType: Role, userId: string): void {
    void this.links.openInstead('channelsAudit', { channelCode: this.channelCode(), userId, userType });
  }

  protected openDeposit(): void {
    // A payment may arrive without the deposit page having seen it, so the balance is read again in any case.
    this.globalData.isFlash = true;
    void this.links.leaveFor('deposit', { userType: 'CHL', userId: this.channelCode() });
  }

  /** Ends the membership of the current role, or else the one that the user has. */
  protected leaveChannel(): Promise<void> {
    const role = currentRole();
    const otherRole = role === 'stu' ? 'tea' : 'stu';
    return this.removeMember(this.members[role].holdsUser() ? role : otherRole);
  }

  /** Without `userId`, the user themselves. */
  protected async removeMember(role: Role, userId?: string): Promise<void> {
    const request = this.byRole.deleteMember(role, { channelCode: this.channelCode(), userId });
    if (await this.confirm.run(request, { message: '您确认删除吗?' })) await this.links.leaveChanged();
  }

  private openChannel(): void {
    this.model.set(undefined);
    this.info.clear();
    this.prices.clear();
    this.loadCard();
    for (const list of [this.questionList, this.members.stu, this.members.tea]) list.reset();
  }

  private loadCard(): void {
    void this.info.load(this.channels.getInfo(this.channelCode()));
    void this.prices.load(this.channels.getChannelLabels({ channelCode: this.channelCode() }));
  }

  private chooseFirstTab(answer: ApiResponse<Page<QuestionInfo>>): void {
    if (this.model()) return;
    if (isOk(answer)) this.model.set(answer.rows.length ? 'question' : 'detail');
    else this.utils.showToast(answer.msg);
  }
}
