/*
 * Searches the channels of one label and marks those that the user is in. Everything hangs on
 * `labelCode`, which comes from the page's data or from the user's own labels: when it changes,
 * `load` renews both the list and the memberships. Typed text takes another way: an effect waits
 * for a pause, then `searchText` stores the text and resets the list.
 */
import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircle, searchOutline } from 'ionicons/icons';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import type { ChannelInfo } from '@/records/channel';
import { ChannelService } from '@/services/api/channel.service';
import { GlobalData } from '@/services/core/global-data';
import { OWN_CHOICES } from '@/services/core/own-choices';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { hideTabsWhileShown } from '@/shared/screen/without-tabs';
import { TextModelDirective } from '@/shared/text-model.directive';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks } from '../channel-links';
import { isAudited, isLive } from '../member-rows';

/** How long she has to pause before what she types is looked for. */
const PAUSE_MS = 1000;

/** Finds the channels of one label, by name or number. */
@Component({
  selector: 'app-channel-search',
  imports: [
    DefaultPicPipe,
    IonContent,
    IonIcon,
    LabelStripComponent,
    ListEndComponent,
    LoadStateComponent,
    NoDataComponent,
    PageHeaderComponent,
    TextModelDirective,
  ],
  templateUrl: './channel-search.page.html',
  styleUrl: './channel-search.page.scss',
})
export default class ChannelSearchPage {
  private readonly byRole = inject(ByRole);
  private readonly channels = inject(ChannelService);
  private readonly links = new ChannelLinks();
  private readonly role = currentRole();

  /** Without `labelCode` the user chooses among their own labels. */
  readonly data = input<{ labelCode?: string }>({});

  /**
   * The text that the list was last asked for. It is a plain field, so the effect below can
   * compare with it without depending on it.
   */
  private searchKey = '';
  private readonly chosenCode = signal(GlobalData.getStorageItem(OWN_CHOICES.labelCode));
  /**
   * A label given by the page's data makes the own labels needless, and none are requested.
   */
  protected readonly ownLabels = new Reading(() =>
    this.data().labelCode ? undefined : this.byRole.myLabels(this.role),
  );
  protected readonly nodeList = new PagedList<ChannelInfo>(
    (query) =>
      this.channels.search({
        ...query,
        searchKey: this.searchKey,
        labelCode: this.labelCode(),
        state: '2',
        parentId: '0',
      }),
    { orderByColumn: 'sort', isAsc: 'asc' },
  );

  protected readonly chips = computed(() =>
    (this.ownLabels.value() ?? []).map(({ labelCode, labelName, sceneName }, _, labels) => {
      // Labels of different scenes may share a name. Two called 数学 in the scenes 小学 and 初中 become
      // 小学数学 and 初中数学, while a name that occurs once stays short.
      const isSameName = labels.filter((label) => label.labelName === labelName).length > 1;
      return { key: labelCode, text: isSameName ? sceneName + labelName : labelName };
    }),
  );
  /**
   * The label from the page's data goes first, then the remembered choice if it is still among the
   * chips, then the first chip. Without chips it is undefined, and nothing is searched.
   */
  protected readonly labelCode = computed(
    () =>
      this.data().labelCode ?? (this.chips().find(({ key }) => key === this.chosenCode()) ?? this.chips().at(0))?.key,
  );
  private readonly memberships = new Reading((labelCode) => this.byRole.searchMembers(this.role, { labelCode }), {
    about: this.labelCode,
  });
  private readonly joinedCodes = computed(
    () => new Set(this.memberships.value()?.rows.flatMap((row) => (isLive(row) ? row.channelCode : []))),
  );

  protected readonly typed = signal('');
  protected readonly isAudited = isAudited;
  protected readonly icons = { closeCircle, searchOutline };

  constructor() {
    hideTabsWhileShown();
    onScreen(() => this.ownLabels.reload());
    onScreen({ about: this.labelCode, read: () => this.load() });
    effect((onCleanup) => {
      const text = this.typed();
      // Nothing to do at the start, when both are empty, or when the user has typed her way back
      // to the text last searched.
      if (text === this.searchKey) return;
      const timer = setTimeout(() => this.searchText(text), PAUSE_MS);
      // Each further change cancels the timer before it. Changes at 0 and 600 ms lead to a single
      // search at 1600 ms.
      onCleanup(() => clearTimeout(timer));
    });
  }

  protected selectLabel(labelCode: string): void {
    // The choice is stored as well as set, since `chosenCode` starts from the storage when the
    // page is next created.
    GlobalData.setStorageItem(OWN_CHOICES.labelCode, labelCode);
    this.chosenCode.set(labelCode);
  }

  /**
   * The text is kept even while no label is known; the search that follows once there is one reads
   * it from `searchKey`.
   */
  private searchText(text: string): void {
    this.searchKey = text;
    if (this.labelCode()) this.nodeList.reset();
  }

  protected isJoined({ id }: ChannelInfo): boolean {
    return this.joinedCodes().has(id);
  }

  protected openLabels(): void {
    void this.links.openLabels(this.role);
  }

  protected openDetail({ id }: ChannelInfo): void {
    void this.links.open('channelsDetail', { channelCode: id });
  }

  private load(): void {
    // The own labels may still be on their way, or there may be none.
    if (!this.labelCode()) return;
    // Nothing may stay of another label.
    this.nodeList[this.memberships.value() ? 'reload' : 'reset']();
    void this.memberships.reload();
  }
}
