import { computed, inject } from '@angular/core';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { WechatService } from '@/services/native/wechat.service';
import { environment } from '@env/environment';
import { OneAtATime } from '../one-at-a-time';
import { Reading } from '../reading';
import { canShare } from '../sharing';

/** The user's spread code, and the link with which it invites others. */
export class Invitation extends Reading<{ spreadCode: string }> {
  private readonly wechat = inject(WechatService);
  private readonly preparing = new OneAtATime();

  /** Empty until it has loaded, like the link. */
  readonly spreadCode = computed(() => this.value()?.spreadCode ?? '');
  readonly link = computed(
    () => this.spreadCode() && `${GlobalData.shareRegUrl}?spreadCode=${encodeURIComponent(this.spreadCode())}`,
  );

  constructor() {
    super(inject(UserService).getMySpreadCode);
  }

  /** A code never changes, so one that has come is not asked for again. */
  override async reload() {
    return this.value() ?? super.reload();
  }

  /** Sends the link into a WeChat chat, on a card with these words. */
  async share(description: string): Promise<void> {
    await this.preparing.run(async () => {
      if (!(await canShare(this.wechat, this.utils))) return;
      await this.reload();
      if (!this.link()) return;
      const card = { title: '邀请您使用Zefo答疑', description, thumb: environment.shareThumbUrl };
      this.wechat.share({ message: { ...card, media: { type: 7, webpageUrl: this.link() } }, scene: 0 }).subscribe();
    });
  }
}
