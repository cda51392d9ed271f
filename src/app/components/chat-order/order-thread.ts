import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Refusal } from '@/records/api-response';
import { parseContent, type ChatSession, type NewChatLog } from '@/records/chat';
import type { GoodsStaff } from '@/records/goods';
import type { MallOrder } from '@/records/mall';
import { ChatService } from '@/services/api/chat.service';
import { GoodsService } from '@/services/api/goods.service';
import { MallService } from '@/services/api/mall.service';
import { GlobalData } from '@/services/core/global-data';
import { Chat } from '@/shared/chat/chat';
import type { ChatMessage } from '@/shared/chat/chat-message';
import type { ChatNotice } from '@/shared/chat/chat-options';
import { Rereading } from '@/shared/chat/rereading';

/** One chat session with its order, as the user sees them. */
export class OrderThread {
  private readonly chats = inject(ChatService);
  private readonly goods = inject(GoodsService);
  private readonly mall = inject(MallService);
  private readonly profile = inject(GlobalData).userProfile;
  private readonly readings = { session: new Rereading(), order: new Rereading() };
  private readonly reread = signal<ChatSession | undefined>(undefined);
  private readonly record = signal<MallOrder | undefined>(undefined);
  private readonly staff = signal<GoodsStaff[] | undefined>(undefined);
  /** Empty in a session about something else, which can only be read. */
  private readonly orderId: string;
  private ownerId?: string;

  readonly chat: Chat<Pick<NewChatLog, 'sessionId' | 'relationType' | 'byme'>>;
  readonly session = computed(() => parseContent(this.reread() ?? this.opened, this.profile().userId));
  readonly order = this.record.asReadonly();
  /** Only the goods' owner has it. */
  readonly staffList = this.staff.asReadonly();
  readonly isBuyer = computed(() => this.session().fromUserId === this.profile().userId);

  constructor(private readonly opened: ChatSession) {
    const { id: sessionId, relationType, relationId } = opened;
    this.orderId = relationType === 'O' ? relationId : '';
    this.chat = new Chat({
      relationId: this.orderId,
      loadLog: (query) => this.chats.loadChatLogPage({ ...query, sessionId }),
      store: this.chats.addChatLog,
      withdraw: this.chats.deleteLog,
      loadSubject: async () => (await Promise.all([this.loadSession(), this.loadOrder()])).find(Boolean),
      extraFields: () => this.order() && { sessionId, relationType, byme: this.isBuyer() ? '1' : '0' },
      notice: () => this.notice(),
      asksPermission: false,
      hearLine: (message) => this.hear(message),
    });
  }

  /** Nobody tells the buyer of an appointment, and a push to a replaced staff member would be refused. */
  private async notice(): Promise<ChatNotice> {
    if (this.isBuyer()) await this.loadSession();
    return { to: this.session().partnerId, push: { type: 'chat', orderId: this.orderId } };
  }

  private hear({ fromUserId }: ChatMessage): void {
    this.markRead();
    if (this.isBuyer() && fromUserId !== this.session().partnerId) void this.loadSession();
  }

  private markRead(): void {
    this.chats.setReadChat({ orderId: this.orderId, kinds: this.isBuyer() ? 'byme' : 'tome' }).subscribe();
  }

  private async loadSession(): Promise<Refusal | undefined> {
    const answer = await this.readings.session.read(this.chats.getChatSession(this.opened.id));
    if (!answer || !isOk(answer)) return answer;
    return void this.reread.set(answer.data);
  }

  private async loadOrder(): Promise<Refusal | undefined> {
    if (!this.orderId) return undefined;
    const answer = await this.readings.order.read(this.mall.getOrderInfo({ id: this.orderId }));
    if (!answer || !isOk(answer)) return answer;
    this.record.set(answer.data);
    this.markRead();
    return this.isBuyer() ? undefined : this.loadStaff(answer.data.goodsId);
  }

  private async loadStaff(goodsId: string): Promise<Refusal | undefined> {
    if (!this.ownerId) {
      const goods = await firstValueFrom(this.goods.getInfo(goodsId));
      if (!isOk(goods)) return goods;
      this.ownerId = goods.data.ownerId;
    }
    if (this.ownerId !== this.profile().userId) return undefined;
    const answer = await firstValueFrom(this.goods.loadGoodsStaff({ goodsId }));
    return isOk(answer) ? void this.staff.set(answer.data) : answer;
  }
}
