import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { mailOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { NoticeSummary } from '@/pages/common/notice/notice-summary';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { ChatService } from '@/services/api/chat.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { Reading, withRetry } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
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
  protected readonly sessions = new Reading(() => this.chats.loadChatSessionPage());
  protected readonly reading = withRetry(this.sessions, () => this.doRefresh());
  protected readonly sessionList = computed(() => {
    const { userId } = this.globalData.getUserProfile();
    return (this.sessions.value()?.rows ?? []).map((session) => ChatService.parseContent(session, userId));
  });

  constructor() {
    onScreen(() => this.doRefresh());
  }

  protected doRefresh(): void {
    void this.notice.reload();
    void this.sessions.reload();
  }
}
