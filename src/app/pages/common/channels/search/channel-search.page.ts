import { Component, computed, inject, input, signal, type OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import type { Data, Page } from '@/records/api-response';
import type { ChannelInfo, ChannelMemberInfo } from '@/records/channel';
import type { LabelPlace } from '@/records/labels';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { LABEL_KEY } from '@/shared/label-choice';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { PagedList } from '@/shared/lists/paged-list';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks, reloadOnReturn } from '../channel-links';
import { Latest } from '../latest';
import { isAudited, isLive } from '../member-rows';

/** Finds the channels of one label, by name or number. */
@Component({
  selector: 'app-channel-search',
  imports: [
    DefaultPicPipe,
    IonContent,
    IonSearchbar,
    LabelStripComponent,
    ListEndComponent,
    LoadStateComponent,
    NoDataComponent,
    PageHeaderComponent,
  ],
  templateUrl: './channel-search.page.html',
  styleUrl: './channel-search.page.scss',
})
export default class ChannelSearchPage implements OnInit {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  private readonly links = new ChannelLinks();
  private readonly role = currentRole();

  /** Without `labelCode` the user chooses among their own labels. */
  readonly data = input<{ labelCode?: string }>({});

  protected readonly labelCode = signal<string | undefined>(undefined);
  private searchKey = '';
  protected readonly ownLabels = new Latest<Data<LabelPlace[]>>();
  private readonly memberships = new Latest<Page<ChannelMemberInfo>>();
  protected readonly nodeList = new PagedList<ChannelInfo>(
    (query) =>
      this.channels.search({
        ...query,
        searchKey: this.searchKey,
        labelCode: this.labelCode(),
        state: '2',
        parentId: 0,
      }),
    { orderByColumn: 'sort', isAsc: 'asc' },
  );

  protected readonly chips = computed(() =>
    (this.ownLabels.answer()?.data ?? []).map(({ labelCode, labelName, sceneName }, _, labels) => {
      const isSameName = labels.filter((label) => label.labelName === labelName).length > 1;
      return { key: String(labelCode), text: isSameName ? sceneName + labelName : labelName };
    }),
  );
  private readonly joinedCodes = computed(
    () => new Set(this.memberships.answer()?.rows.flatMap((row) => (isLive(row) ? String(row.channelCode) : []))),
  );

  protected readonly isAudited = isAudited;

  constructor() {
    hideTabsWhileShown();
    reloadOnReturn(() => this.refresh());
  }

  ngOnInit(): void {
    const { labelCode } = this.data();
    if (labelCode) this.searchLabel(labelCode);
    else void this.loadMyLabelList();
  }

  protected async loadMyLabelList(): Promise<void> {
    if (!(await this.ownLabels.load(this.byRole.myLabels(this.role)))) return;
    const wanted = this.labelCode() ?? GlobalData.getStorageItem(LABEL_KEY);
    const chip = this.chips().find(({ key }) => key === wanted) ?? this.chips().at(0);
    if (!chip) this.labelCode.set(undefined);
    else if (chip.key !== this.labelCode()) this.selectLabel(chip.key);
  }

  protected selectLabel(labelCode: string): void {
    GlobalData.setStorageItem(LABEL_KEY, labelCode);
    this.searchLabel(labelCode);
  }

  protected searchText(text: string): void {
    this.searchKey = text;
    if (this.labelCode()) this.nodeList.reset();
  }

  protected isJoined({ id }: ChannelInfo): boolean {
    return this.joinedCodes().has(String(id));
  }

  protected openLabels(): void {
    void this.links.openLabels(this.role);
  }

  protected openDetail({ id }: ChannelInfo): void {
    void this.links.open('channelsDetail', { channelCode: String(id) });
  }

  private searchLabel(labelCode: string): void {
    this.labelCode.set(labelCode);
    this.nodeList.reset();
    this.memberships.clear();
    this.loadMyChannel();
  }

  private refresh(): void {
    if (!this.data().labelCode) void this.loadMyLabelList();
    if (!this.labelCode()) return;
    this.nodeList.reload();
    this.loadMyChannel();
  }

  private loadMyChannel(): void {
    void this.memberships.load(this.byRole.searchMembers(this.role, { labelCode: this.labelCode() }));
  }
}
