import { computed, inject } from '@angular/core';
import { parseContent, type ChatSession, type NewChatLog } from '@/records/chat';
import { ChatService } from '@/services/api/chat.service';
import { GoodsService } from '@/services/api/goods.service';
import { MallService } from '@/services/api/mall.service';
import { GlobalData } from '@/services/core/global-data';
import { Chat } from '@/shared/chat/chat';
import type { ChatMessage } from '@/shared/chat/chat-message';
import type { ChatNotice } from '@/shared/chat/chat-options';
import { Reading } from '@/shared/reading';

/** One chat session with its order, as the user sees them. */
export class OrderThread {
  private readonly chats = inject(ChatService);
  private readonly goods = inject(GoodsService);
  private readonly mall = inject(MallService);
  private readonly profile = inject(GlobalData).userProfile;
  private readonly reread = new Reading(() => this.chats.getChatSession(this.opened.id), { isQuiet: true });
  private readonly record = new Reading(() => this.orderId && this.mall.getOrderInfo({ id: this.orderId }), {
    isQuiet: true,
    onValue: () => this.followOrder(),
  });
  private readonly goodsInfo = new Reading((id) => id && this.goods.getInfo(id), {
    about: () => this.order()?.goodsId,
  });
  private readonly staff = new Reading((goodsId) => goodsId && this.goods.loadGoodsStaff({ goodsId }), {
    about: () => this.order()?.goodsId,
  });
  /** Empty in a session about something else, which can only be read. */
  private readonly orderId: string;

  readonly chat: Chat<Pick<NewChatLog, 'sessionId' | 'relationType' | 'byme'>>;
  readonly session = computed(() => parseContent(this.reread.value() ?? this.opened, this.profile().userId));
  readonly order = this.record.value.asReadonly();
  /** Only the goods' owner has it. */
  readonly staffList = this.staff.value.asReadonly();
  readonly isBuyer = computed(() => this.session().fromUserId === this.profile().userId);

  constructor(private readonly opened: ChatSession) {
    const { id: sessionId, relationType, relationId } = opened;
    this.orderId = relationType === 'O' ? relationId : '';
    this.chat = new Chat({
      about: 'order',
      relationId: this.orderId,
      loadLog: (query) => this.chats.loadChatLogPage({ ...query, sessionId }),
      store: this.chats.addChatLog,
      withdraw: this.chats.deleteLog,
      subject: [this.reread, this.record],
      extraFields: () => this.order() && { sessionId, relationType, byme: this.isBuyer() ? '1' : '0' },
      notice: () => this.notice(),
      hearLine: (message) => this.hear(message),
    });
  }

  /** Nobody tells the buyer of an appointment, and a push to a replaced staff member would be refused. */
  private async notice(): Promise<ChatNotice> {
    if (this.isBuyer()) await this.reread.reload();
    return { to: this.session().partnerId, push: { type: 'chat', orderId: this.orderId } };
  }

  private hear({ fromUserId }: ChatMessage): void {
    this.markRead();
    if (this.isBuyer() && fromUserId !== this.session().partnerId) void this.reread.reload();
  }

  private markRead(): void {
    this.chats.setReadChat({ orderId: this.orderId, kinds: this.isBuyer() ? 'byme' : 'tome' }).subscribe();
  }

  private async followOrder(): Promise<void> {
    if (!this.order()) return;
    this.markRead();
    if (this.isBuyer()) return;
    const goods = this.goodsInfo.value() ?? (await this.goodsInfo.reload());
    if (goods?.ownerId === this.profile().userId) await this.staff.reload();
  }
}
