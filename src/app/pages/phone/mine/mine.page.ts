import { Component, inject, signal } from '@angular/core';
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
import { PAGES } from '@/app.pages';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { PageLinks } from '@/services/core/page-link';
import { Invitation } from '@/shared/invitation';
import { OwnProfile } from '@/shared/own-profile';
import { ModeSwitchComponent } from './mode-switch.component';

const OPAQUE_AFTER_PX = 60;

const GOODS_TABS = [
  { model: 'my', name: '发布' },
  { model: 'favorites', name: '收藏' },
  { model: 'goodjob', name: '赞过' },
] as const;

/** The user's own page: profile, the switch between asking and answering, and the ways to wallet, orders and settings. */
@Component({
  selector: 'app-mine-detail',
  imports: [IonContent, IonIcon, DefaultAvatarPipe, DefaultPicPipe, ModeSwitchComponent],
  templateUrl: './mine.page.html',
  styleUrl: './mine.page.scss',
})
export default class MinePage {
  private readonly ownProfile = inject(OwnProfile);
  private readonly utils = inject(Utils);
  private readonly invitation = new Invitation();
  protected readonly links = inject(PageLinks);

  protected readonly PAGES = PAGES;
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
  protected readonly userProfile = this.ownProfile.info;
  protected readonly mySpreadCode = this.invitation.spreadCode;
  protected readonly isTea = signal(GlobalData.isTea());
  protected readonly model = signal<(typeof GOODS_TABS)[number]['model']>('my');
  protected readonly isBarOpaque = signal(false);

  ionViewWillEnter(): void {
    this.isTea.set(GlobalData.isTea());
    if (!this.userProfile() || !this.mySpreadCode()) void this.loadUserProfile();
  }

  protected switchUserType(isTea: boolean): void {
    GlobalData.setTea(isTea);
    this.isTea.set(isTea);
  }

  protected followScroll(scrollTop: number): void {
    this.isBarOpaque.set(scrollTop > OPAQUE_AFTER_PX);
  }

  protected share(): Promise<void> {
    return this.invitation.share('滴滴打题！真人视频答疑！');
  }

  private async loadUserProfile(): Promise<void> {
    const answer = await this.ownProfile.load();
    if (isOk(answer)) await this.invitation.load();
    else this.utils.showToast(answer.msg);
  }
}
