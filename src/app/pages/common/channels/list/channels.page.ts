/*
 * Builds the list of cards from three readings. Own channels and memberships are requested side by
 * side; when the memberships arrive, their channel codes start the third reading, which fetches
 * the channels themselves. `channelCards` merges whatever is there, so cards can show before the
 * last answer. `load` therefore reloads only the first two.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addCircleOutline, addOutline, closeCircleOutline, helpCircleOutline, searchOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { ChannelService } from '@/services/api/channel.service';
import type { PageName } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { Reading, allOf } from '@/shared/reading';
import { BackDirective } from '@/shared/screen/back.directive';
import { onScreen } from '@/shared/screen/on-screen';
import { ByRole, currentRole } from '../by-role';
import { ChannelLinks } from '../channel-links';
import { channelCards, type ChannelCard } from '../member-rows';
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

  /**
   * A copy of the current role as a signal, so that the memberships and the cards depend on it.
   * `load` brings it up to date.
   */
  private readonly role = signal(currentRole());
  /**
   * An empty or absent code gives a filter without the key, and not one with an empty value.
   */
  private readonly filter = computed(() => (this.data().labelCode ? { labelCode: this.data().labelCode } : {}));
  private readonly own = new Reading((filter) => this.channels.searchOwn(filter), { about: this.filter });
  private readonly memberships = new Reading(({ role, filter }) => this.byRole.searchMembers(role, filter), {
    about: () => ({ role: this.role(), filter: this.filter() }),
    // The joined channels name no subject of their own, so each new value of the memberships has
    // to set them going, also after a retry.
    onValue: (): void => void this.joined.reload(),
  });
  private readonly joined = new Reading(() => {
    // The set drops repeated codes, as somebody has a row for each label: rows of 7, 7 and 8 ask
    // for "7,8". Before the memberships are there it is empty.
    const ids = new Set(this.memberships.value()?.rows.map(({ channelCode }) => channelCode));
    // Without any membership there is nothing to look up, and no request is made.
    return ids.size ? this.channels.searchWithIds({ ids: [...ids].join() }) : undefined;
  });
  protected readonly showMenu = signal(false);
  protected readonly showWhat = signal(false);

  /**
   * Missing answers count as empty lists. Until the joined channels are known, a card has the name
   * from its membership row and no places.
   */
  protected readonly myList = computed(() =>
    channelCards(this.role(), this.own.value() ?? [], this.memberships.value()?.rows ?? [], this.joined.value() ?? []),
  );
  protected readonly lists = allOf(this.own, this.memberships, this.joined);

  protected readonly helpCards = HELP_CARDS;
  protected readonly icons = { addOutline, closeCircleOutline, helpCircleOutline };
  protected readonly menu = [
    { text: '创建新的频道', icon: addCircleOutline, link: 'channelsEdit' },
    { text: '检索加入频道', icon: searchOutline, link: 'channelsSearch' },
  ] as const;

  constructor() {
    onScreen({
      about: this.filter,
      read: () => this.load(),
      running: () => () => this.showWhat.set(false),
      holding: () => () => this.hiddenMenu(),
    });
  }

  protected load(): void {
    // Set before the reloads, because the memberships are searched with this role.
    this.role.set(currentRole());
    void this.own.reload();
    void this.memberships.reload();
  }

  /**
   * The tab bar is hidden for as long as the menu is open; `hiddenMenu` is the counterpart that
   * brings it back.
   */
  protected openMenu(): void {
    this.showMenu.set(true);
    Utils.hideTabs();
  }

  protected hiddenMenu(): void {
    // Asked before the signal is cleared. This method also runs when the menu is already shut, and
    // then the tab bar must stay as it is.
    if (this.showMenu()) Utils.showTabs();
    this.showMenu.set(false);
  }

  protected choose(link: PageName): void {
    // Closes the menu first, so that the tab bar is back before the next page opens.
    this.hiddenMenu();
    void this.links.openInstead(link);
  }

  protected openDetail({ channelCode }: ChannelCard): void {
    void this.links.openInstead('channelsDetail', { channelCode });
  }
}
