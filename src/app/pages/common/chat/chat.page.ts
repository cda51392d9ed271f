import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { ChatOrderComponent } from '@/components/chat-order/chat-order.component';
import { ChatQuestionComponent } from '@/components/chat-question/chat-question.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { ChatService } from '@/services/api/chat.service';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';

interface ChatQuery {
  questionId?: string;
  orderId?: string;
  sessionId?: string;
}

/**
 * A chat over the whole screen: one at a time, as the app has one room socket. A later query that names none leaves
 * the one that is shown.
 */
@Component({
  selector: 'app-chat-page',
  imports: [ChatOrderComponent, ChatQuestionComponent, LoadStateComponent, PageHeaderComponent],
  template: `
    @if (sessionId(); as sessionId) {
      <chat-order [sessionId]="sessionId" [showBack]="true" />
    } @else if (named().questionId; as questionId) {
      <chat-question [questionId]="questionId" [showBack]="true" />
    } @else {
      <app-page-header heading="对话" />
      @if (orderId()) {
        <app-load-state class="whole" [of]="session" />
      } @else {
        <chat-question />
      }
    }
  `,
  styles: `
    :host {
      justify-content: flex-start;
      background: var(--ion-background-color);
    }
  `,
})
export default class ChatPage {
  private readonly chats = inject(ChatService);

  readonly data = input<ChatQuery>({});

  protected readonly named = linkedSignal<ChatQuery, ChatQuery>({
    source: this.data,
    computation: (query, held) => (query.questionId || query.orderId || query.sessionId ? query : (held?.value ?? {})),
  });
  protected readonly orderId = computed(() => this.named().orderId);
  protected readonly session = new Reading((id) => id && this.chats.newSession({ order: { id } }), {
    about: this.orderId,
  });
  /** The chat stays while an order's session is looked up: a notice may be for the very session on screen. */
  protected readonly sessionId = linkedSignal<{ id?: string; isPending: boolean }, string | undefined>({
    source: () => ({
      id: this.named().sessionId || this.session.value()?.id,
      isPending: !!this.orderId() && this.session.status() !== 'error',
    }),
    computation: ({ id, isPending }, held) => id || (isPending ? held?.value : undefined),
  });

  constructor() {
    onScreen({ about: this.orderId, shown: () => this.session.reload() });
  }
}
