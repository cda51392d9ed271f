import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { UserService } from '@/services/login/user.service';
import { WechatService } from '@/services/native/wechat.service';
import { Utils } from '@/services/utils/utils';
import { environment } from '@env/environment';
import { OneAtATime } from '../one-at-a-time';
import { canShare } from '../sharing';

/** The user's spread code, and the link with which it invites others. */
export class Invitation {
  private readonly users = inject(UserService);
  private readonly wechat = inject(WechatService);
  private readonly utils = inject(Utils);
  private readonly preparing = new OneAtATime();
  private readonly code = signal('');
  private readonly refusal = signal<string | null>(null);

  /** Empty until it has loaded, like the link. */
  readonly spreadCode = this.code.asReadonly();
  /** The server's message, once the latest load has failed. */
  readonly failure = this.refusal.asReadonly();
  readonly link = computed(
    () => this.code() && `${GlobalData.shareRegUrl}?spreadCode=${encodeURIComponent(this.code())}`,
  );

  /** A code never changes, so one that has come is not asked for again. */
  async load(): Promise<void> {
    if (this.code()) return;
    this.refusal.set(null);
    const answer = await firstValueFrom(this.users.getMySpreadCode());
    if (isOk(answer)) return this.code.set(answer.spreadCode);
    this.refusal.set(answer.msg);
    this.utils.showToast(answer.msg);
  }

  /** Sends the link into a WeChat chat, on a card with these words. */
  async share(description: string): Promise<void> {
    await this.preparing.run(async () => {
      if (!(await canShare(this.wechat, this.utils))) return;
      await this.load();
      if (!this.link()) return;
      const card = { title: '邀请您使用Zefo答疑', description, thumb: environment.shareThumbUrl };
      this.wechat.share({ message: { ...card, media: { type: 7, webpageUrl: this.link() } }, scene: 0 }).subscribe();
    });
  }
}
