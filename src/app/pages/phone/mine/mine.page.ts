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
import { firstValueFrom } from 'rxjs';
import { PAGES } from '@/app.pages';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';
import { UserService } from '@/services/login/user.service';
import { WechatService } from '@/services/native/wechat.service';
import { PageLinks } from '@/services/core/page-link';
import { environment } from '@env/environment';
import { ModeSwitchComponent } from './mode-switch.component';
import { OwnProfile } from './own-profile';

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
  private readonly users = inject(UserService);
  private readonly wechat = inject(WechatService);
  private readonly utils = inject(Utils);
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
  protected readonly mySpreadCode = signal('');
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

  /** Sends an invitation into a WeChat chat. */
  protected async share(): Promise<void> {
    const canShare = await firstValueFrom(this.wechat.isWechatInstalled());
    if (!canShare) return this.utils.showToast('分享需要在App内进行，并已安装微信');
    if (!this.mySpreadCode()) await this.getMySpreadCode();
    if (!this.mySpreadCode()) return;

    const webpageUrl = `${GlobalData.shareRegUrl}?spreadCode=${encodeURIComponent(this.mySpreadCode())}`;
    const card = {
      title: '邀请您使用Zefo答疑',
      description: '滴滴打题！真人视频答疑！',
      thumb: environment.shareThumbUrl,
    };
    this.wechat.share({ message: { ...card, media: { type: 7, webpageUrl } }, scene: 0 }).subscribe();
  }

  private async loadUserProfile(): Promise<void> {
    const answer = await this.ownProfile.load();
    if (isOk(answer)) await this.getMySpreadCode();
    else this.utils.showToast(answer.msg);
  }

  private async getMySpreadCode(): Promise<void> {
    const answer = await firstValueFrom(this.users.getMySpreadCode());
    if (isOk(answer)) this.mySpreadCode.set(answer.spreadCode);
    else this.utils.showToast(answer.msg);
  }
}
