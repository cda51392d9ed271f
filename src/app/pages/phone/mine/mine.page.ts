import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  inject,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  cartOutline,
  createOutline,
  locationOutline,
  settingsOutline,
  shareSocialOutline,
  walletOutline,
} from 'ionicons/icons';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { Invitation } from '@/shared/user/invitation';
import { OwnProfile } from '@/shared/user/own-profile';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';
import FavoritesPage from './goods/favorites.component';
import GoodjobPage from './goods/goodjob.component';
import MyPage from './goods/my.component';
import type { OwnGoods } from './goods/own-goods';
import { ModeSwitchComponent } from './mode-switch.component';

const OPAQUE_AFTER_PX = 60;

const GOODS_TABS = { my: '发布', favorites: '收藏', goodjob: '赞过' };

type GoodsTab = keyof typeof GOODS_TABS;

/** The user's own page: profile and goods, the switch between asking and answering, and the ways to wallet and settings. */
@Component({
  selector: 'app-mine-detail',
  imports: [
    IonContent,
    IonIcon,
    DefaultAvatarPipe,
    DefaultPicPipe,
    FavoritesPage,
    GoodjobPage,
    ModeSwitchComponent,
    MyPage,
    RefresherComponent,
    TextTabsComponent,
  ],
  templateUrl: './mine.page.html',
  styleUrl: './mine.page.scss',
})
export default class MinePage {
  private readonly ownProfile = inject(OwnProfile);
  private readonly invitation = new Invitation();
  private readonly injector = inject(Injector);
  protected readonly links = inject(PageLinks);

  private readonly content = viewChild.required(IonContent);
  private readonly tabsMark = viewChild.required<ElementRef<HTMLElement>>('tabsMark');
  private readonly published = viewChild(MyPage);
  private readonly lists = viewChildren<OwnGoods>('list');
  /** The lists share one scroll area, so the place in each is kept here. */
  private readonly places = new Map<GoodsTab, number>();

  protected readonly GOODS_TABS = GOODS_TABS;
  protected readonly icons = {
    cartOutline,
    createOutline,
    locationOutline,
    settingsOutline,
    shareSocialOutline,
    walletOutline,
  };

  /** Name and avatar are known from the login, before the profile has come. */
  protected readonly user = inject(GlobalData).userProfile;
  protected readonly userProfile = this.ownProfile.value;
  protected readonly mySpreadCode = this.invitation.spreadCode;
  protected readonly isTea = signal(GlobalData.isTea());
  protected readonly model = signal<GoodsTab>('my');
  /** A list is made when its tab is first chosen, and then keeps its rows. */
  protected readonly created = signal(new Set<GoodsTab>());
  protected readonly isBarOpaque = signal(false);

  constructor() {
    onScreen({
      read: () => {
        this.isTea.set(GlobalData.isTea());
        void this.loadUserProfile();
      },
    });
    onScreen({ changed: () => this.published()?.list.reload() });
  }

  protected switchUserType(isTea: boolean): void {
    GlobalData.setTea(isTea);
    this.isTea.set(isTea);
  }

  /** While the profile is in view the page stands still; further down each list comes back at its own place. */
  protected async setModel(tab: GoodsTab): Promise<void> {
    const area = await this.content().getScrollElement();
    const listsStart = this.tabsMark().nativeElement.offsetTop;
    const isDown = area.scrollTop >= listsStart;
    this.places.set(this.model(), area.scrollTop);
    this.model.set(tab);
    this.created.update((tabs) => new Set(tabs).add(tab));
    const top = isDown ? Math.max(listsStart, this.places.get(tab) ?? 0) : area.scrollTop;
    afterNextRender(() => area.scrollTo({ top }), { injector: this.injector });
  }

  protected doRefresh(): void {
    this.lists()
      .find((shown) => shown.showRefresher())
      ?.list.doRefresh();
  }

  protected followScroll(scrollTop: number): void {
    this.isBarOpaque.set(scrollTop > OPAQUE_AFTER_PX);
  }

  protected share(): Promise<void> {
    return this.invitation.share('滴滴打题！真人视频答疑！');
  }

  private async loadUserProfile(): Promise<void> {
    if (this.userProfile() ?? (await this.ownProfile.reload())) await this.invitation.reload();
  }
}
