import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { walletOutline } from 'ionicons/icons';
import { tap } from 'rxjs';
import { nameOf, parseString } from '@/basics/values';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk } from '@/records/api-response';
import type { ChannelQuestion } from '@/records/question';
import { ChannelService } from '@/services/api/channel.service';
import { QuestionsService } from '@/services/api/questions.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Confirm } from '@/shared/confirm';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading, allOf } from '@/shared/reading';
import { RichTextDirective } from '@/shared/rich-text.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks } from '../channel-links';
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
    ListEndComponent,
    LoadStateComponent,
    MembersComponent,
    NoDataComponent,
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
  private readonly confirm = new Confirm();
  private readonly links = new ChannelLinks();
  private readonly pages = inject(PageLinks);

  readonly data = input<{ channelCode?: string }>({});
  private readonly channelCode = computed(() => parseString(this.data().channelCode));

  protected readonly info = new Reading((code) => code && this.channels.getInfo(code), { about: this.channelCode });
  protected readonly prices = new Reading(
    (channelCode) => channelCode && this.channels.getChannelLabels({ channelCode }),
    { about: this.channelCode },
  );
  protected readonly members = {
    stu: new MemberList('stu', this.channelCode),
    tea: new MemberList('tea', this.channelCode),
  };
  /** Whether the user belongs to the channel, in either role. */
  protected readonly membership = allOf(this.members.stu.own, this.members.tea.own);
  protected readonly questionList = new PagedList<ChannelQuestion>(
    (query) => this.questions.loadChannelPage({ ...query, channelCode: this.channelCode() }),
    { onPage: () => this.model.update((tab) => tab ?? (this.questionList.rows().length ? 'question' : 'detail')) },
  );
  /** The first one depends on whether there are questions. */
  protected readonly model = linkedSignal<string, Tab | undefined>({
    source: this.channelCode,
    computation: () => undefined,
  });

  protected readonly channel = this.info.value;
  protected readonly priceList = computed(() => this.prices.value()?.map(readPriceRow) ?? []);
  protected readonly isOwner = computed(() => this.channel()?.userId === this.globalData.userProfile().userId);
  protected readonly joined = computed(() => this.members.stu.holdsUser() || this.members.tea.holdsUser());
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
    onScreen({ about: this.channelCode, read: () => this.load() });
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
    void this.pages.openInstead('deposit', { userType: 'CHL', userId: this.channelCode() });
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
    // Without an answer it may have worked all the same, or another device was quicker.
    const watched = request.pipe(tap((answer) => isOk(answer) || this.load()));
    if (await this.confirm.run(watched, { message: '您确认删除吗?' })) await this.links.leaveChanged();
  }

  private load(): void {
    const { stu, tea } = this.members;
    // Nothing may stay of another channel.
    const how = this.channel() ? 'reload' : 'reset';
    for (const reading of [this.info, this.prices, stu.own, tea.own]) void reading.reload();
    if (!this.channelCode()) return;
    for (const list of [this.questionList, stu.pages, tea.pages]) list[how]();
  }
}
