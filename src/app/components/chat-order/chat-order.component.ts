import {
  Component,
  Injector,
  computed,
  inject,
  input,
  linkedSignal,
  runInInjectionContext,
  untracked,
} from '@angular/core';
import { alertCircleOutline, cartOutline, peopleOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { OrderCardComponent } from '@/components/order-card/order-card.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { isOk } from '@/records/api-response';
import type { GoodsStaff } from '@/records/goods';
import { ChatService } from '@/services/api/chat.service';
import { MallService } from '@/services/api/mall.service';
import { PageLinks } from '@/services/core/page-link';
import { Utils } from '@/services/utils/utils';
import { ChatComponent } from '@/shared/chat/chat.component';
import { ChatActionComponent } from '@/shared/chat/parts/chat-action.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { OrderThread } from './order-thread';

/** The conversation about one order, between its buyer and the goods' side. It fills its host. */
@Component({
  selector: 'chat-order',
  imports: [
    ChatActionComponent,
    ChatComponent,
    DefaultAvatarPipe,
    LoadStateComponent,
    NoDataComponent,
    OrderCardComponent,
    PageHeaderComponent,
    SheetComponent,
  ],
  templateUrl: './chat-order.component.html',
  styleUrl: './chat-order.component.scss',
})
export class ChatOrderComponent {
  private readonly chats = inject(ChatService);
  private readonly exit = new PageExit();
  private readonly injector = inject(Injector);
  private readonly links = inject(PageLinks);
  private readonly mall = inject(MallService);
  private readonly utils = inject(Utils);
  private readonly appointing = new OneAtATime();

  readonly sessionId = input.required<string>();
  readonly showBack = input(false);

  protected readonly session = new Reading((id) => id && this.chats.getChatSession(id), {
    about: this.sessionId,
  });
  private readonly openedId = computed(() => this.session.value()?.id);
  /** One for each session, however often that is read. */
  protected readonly thread = computed(() => (this.openedId() ? untracked(() => this.initChat()) : undefined));
  protected readonly sheet = linkedSignal({
    source: this.thread,
    computation: (): 'order' | 'staff' | undefined => undefined,
  });
  protected readonly icons = { alertCircleOutline, cartOutline, peopleOutline };

  constructor() {
    onScreen({ about: this.sessionId, shown: () => this.session.reload() });
  }

  protected complaint({ session, isBuyer }: OrderThread): void {
    void this.links.go('complaint', { questionId: session().relationId, isStu: isBuyer() });
  }

  protected async appoint(thread: OrderThread, { userId: staffId }: GoodsStaff): Promise<void> {
    const { id: sessionId, relationId: orderId } = thread.session();
    await this.appointing.run(async () => {
      const answer = await firstValueFrom(this.mall.appoint({ orderId, staffId, sessionId }));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      if (thread !== this.thread()) return;
      this.sheet.set(undefined);
      await this.exit.leave();
    });
  }

  private initChat(): OrderThread {
    return runInInjectionContext(this.injector, () => new OrderThread(this.session.value()!));
  }
}
