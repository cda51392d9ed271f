import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { copyOutline, fileTrayOutline, videocamOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { Utils } from '@/services/utils/utils';
import { VoicePlayerComponent } from '../../voice-player/voice-player.component';
import { gistOf, type ChatMessage } from '../chat-message';
import { ChatEntryComponent } from './chat-entry.component';

/** One message with its bubbles, and what can be done with it. */
@Component({
  selector: 'app-chat-message',
  imports: [ChatEntryComponent, DefaultAvatarPipe, IonIcon, RelativeTimePipe, VoicePlayerComponent],
  templateUrl: './chat-message.component.html',
  styleUrl: './chat-message.component.scss',
})
export class ChatMessageComponent {
  protected readonly utils = inject(Utils);

  readonly message = input.required<ChatMessage>();
  readonly isOwn = input.required<boolean>();
  readonly showsName = input.required<boolean>();
  readonly withdrawLabel = input.required<string>();
  readonly withdraw = output();
  readonly choose = output();

  protected readonly icons = { copyOutline, fileTrayOutline, videocamOutline };
  protected readonly openUrl = Utils.openUrl;

  protected copy(): void {
    Utils.copyToClipboard(gistOf(this.message().data));
    this.utils.showToast('已复制');
  }
}
