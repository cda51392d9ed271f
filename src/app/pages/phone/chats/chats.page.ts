import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { mailOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { NoticeSummary } from '@/pages/common/notice/notice-summary';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { ChatSessionView } from '@/records/chat';
import { ChatService } from '@/services/api/chat.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { LatestRead } from '@/shared/lists/latest-read';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { ChatRowComponent } from './chat-row.component';

/** The phone's messages: one entry for all notices, then the chats about orders. */
@Component({
  selector: 'app-chats',
  imports: [
    IonContent,
    IonIcon,
    ChatRowComponent,
    DefaultAvatarPipe,
    LoadStateComponent,
    PageHeaderComponent,
    RefresherComponent,
  ],
  templateUrl: './chats.page.html',
  styles: `
    .mail {
      display: grid;
      place-items: center;
      background: var(--velko-theme-tint);
      color: var(--velko-theme-ink);
      font-size: 24px;
    }

    .avatar {
      --size: 48px;
    }
  `,
})
export default class ChatsPage {
  private readonly chats = inject(ChatService);
  private readonly globalData = inject(GlobalData);
  protected readonly links = inject(PageLinks);

  protected readonly mailIcon = mailOutline;
  protected readonly notice = new NoticeSummary();
  protected readonly sessionRead = new LatestRead();
  protected readonly sessionList = signal<ChatSessionView[]>([]);

  ionViewWillEnter(): void {
    this.doRefresh();
  }

  protected doRefresh(): void {
    void this.notice.load();
    void this.loadChatSession();
  }

  private async loadChatSession(): Promise<void> {
    const answer = await this.sessionRead.run(this.chats.loadChatSessionPage());
    const { userId } = this.globalData.getUserProfile();
    if (answer) this.sessionList.set(answer.rows.map((session) => ChatService.parseContent(session, userId)));
  }
}
