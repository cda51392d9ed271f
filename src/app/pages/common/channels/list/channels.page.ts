import { Component, DestroyRef, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addCircleOutline, addOutline, closeCircleOutline, helpCircleOutline, searchOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { Data, Page } from '@/records/api-response';
import type { ChannelInfo, ChannelMemberInfo } from '@/records/channel';
import { ChannelService } from '@/services/api/channel.service';
import type { PageName } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { BackDirective } from '@/shared/screen/back.directive';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks, reloadOnReturn } from '../channel-links';
import { Latest } from '../latest';
import { channelCards, type ChannelCard, type Role } from '../member-rows';
import { HELP_CARDS } from './help-cards';

/** The channels that the user owns, and those that they have joined in the current role. */
@Component({
  selector: 'app-channels',
  imports: [
    BackDirective,
    NoDataComponent,
    SheetComponent,
    DefaultPicPipe,
    IonContent,
    IonIcon,
    LoadStateComponent,
    PageHeaderComponent,
    RefresherComponent,
    RelativeTimePipe,
  ],
  templateUrl: './channels.page.html',
  styleUrl: './channels.page.scss',
})
export default class ChannelsPage {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  protected readonly links = new ChannelLinks();

  /** With `labelCode`, one code or several joined by commas, only the channels of those labels are listed. */
  readonly data = input<{ labelCode?: string }>({});

  private readonly role = signal<Role | undefined>(undefined);
  private readonly own = new Latest<Data<ChannelInfo[]>>();
  private readonly memberships = new Latest<Page<ChannelMemberInfo>>();
  private readonly joined = new Latest<Data<ChannelInfo[]>>();
  protected readonly showMenu = signal(false);
  protected readonly showWhat = signal(false);

  protected readonly myList = computed(() =>
    channelCards(
      this.role() ?? 'stu',
      this.own.answer()?.data ?? [],
      this.memberships.answer()?.rows ?? [],
      this.joined.answer()?.data ?? [],
    ),
  );
  /** The load that keeps the list from being called empty, if one does. */
  protected readonly pending = computed(() => (this.own.state() === 'loaded' ? this.memberships : this.own));

  protected readonly helpCards = HELP_CARDS;
  protected readonly icons = { addOutline, closeCircleOutline, helpCircleOutline };
  protected readonly menu = [
    { text: '创建新的频道', icon: addCircleOutline, link: 'channelsEdit' },
    { text: '检索加入频道', icon: searchOutline, link: 'channelsSearch' },
  ] as const;

  constructor() {
    reloadOnReturn(() => this.role() === currentRole() && this.loadMyChannel());
    inject(DestroyRef).onDestroy(() => this.hiddenMenu());
  }

  ionViewWillEnter(): void {
    this.showWhat.set(false);
    if (this.role() === currentRole()) return;
    this.role.set(currentRole());
    this.memberships.clear();
    void this.loadMyChannel();
  }

  ionViewWillLeave(): void {
    this.hiddenMenu();
  }

  protected async loadMyChannel(): Promise<void> {
    const { labelCode } = this.data();
    const filter = labelCode ? { labelCode } : {};
    void this.own.load(this.channels.searchOwn(filter));
    const answer = await this.memberships.load(this.byRole.searchMembers(currentRole(), filter));
    const ids = [...new Set(answer?.rows.map(({ channelCode }) => channelCode))].join();
    if (ids) await this.joined.load(this.channels.searchWithIds({ ids }));
  }

  protected openMenu(): void {
    this.showMenu.set(true);
    Utils.hideTabs();
  }

  protected hiddenMenu(): void {
    if (this.showMenu()) Utils.showTabs();
    this.showMenu.set(false);
  }

  protected choose(link: PageName): void {
    this.hiddenMenu();
    void this.links.openInstead(link);
  }

  protected openDetail({ channelCode }: ChannelCard): void {
    void this.links.openInstead('channelsDetail', { channelCode });
  }
}
