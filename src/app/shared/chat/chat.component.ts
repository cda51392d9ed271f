import { Component, computed, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronBackOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { LoadStateComponent } from '../lists/load-state.component';
import { onScreen } from '../screen/on-screen';
import { PageExit } from '../screen/page-exit';
import type { Chat } from './chat';
import type { ChatMessage } from './chat-message';
import { ChatComposerComponent } from './parts/chat-composer.component';
import { ChatMessageComponent } from './parts/chat-message.component';
import { KeepAtEndDirective } from './parts/keep-at-end.directive';

/**
 * Shows a `Chat` and keeps it listening while it is on screen. Content marked `actions` stands at the right of the
 * header, all other content above the messages.
 */
@Component({
  selector: 'app-chat',
  imports: [
    ChatComposerComponent,
    ChatMessageComponent,
    DefaultAvatarPipe,
    IonIcon,
    KeepAtEndDirective,
    LoadStateComponent,
  ],
  templateUrl: './chat.component.html',
  styleUrl: './chat.component.scss',
  host: { '[class.embedded]': '!showBack()' },
})
export class ChatComponent {
  protected readonly exit = new PageExit();

  readonly chat = input.required<Chat>();
  readonly showBack = input(false);
  readonly partnerName = input('');
  readonly partnerAvatar = input('');
  /** For an onlooker: every message names its sender, and the chosen one is marked. */
  readonly isReadOnly = input(false);
  readonly withdrawLabel = input('删除');

  protected readonly chevronBackOutline = chevronBackOutline;
  protected readonly chosenKey = linkedSignal({ source: this.chat, computation: (): unknown => undefined });
  /** Each chat gets a stay of its own. */
  private readonly turn = linkedSignal<Chat, number>({
    source: this.chat,
    computation: (_, former) => (former?.value ?? 0) + 1,
  });
  protected readonly newest = computed(() => this.keyOf(this.chat().messages().at(-1)) ?? this.chat());
  /** The message that was tapped last. */
  readonly currentLog = computed(() =>
    this.chat()
      .messages()
      .find((message) => this.keyOf(message) === this.chosenKey()),
  );

  constructor() {
    onScreen({
      about: this.turn,
      running: () => this.chat().show(),
      engages: () => this.chat().recorder.isRecording(),
    });
  }

  /** It stays the same when the log is loaded again, so that a note that is playing plays on. */
  protected keyOf(message: ChatMessage | undefined): unknown {
    return message?.id ? `${message.fromUserId} ${message.id}` : message;
  }
}
