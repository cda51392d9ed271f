import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import {
  attachOutline,
  cameraOutline,
  closeOutline,
  folderOutline,
  imageOutline,
  micOutline,
  send,
  textOutline,
  videocamOutline,
} from 'ionicons/icons';
import { TextModelDirective } from '../../text-model.directive';
import { Attachments, type Attachment } from '../attachments';
import type { Chat } from '../chat';

/** The foot of a chat: the text or record box, and the row of attachments above it. */
@Component({
  selector: 'app-chat-composer',
  imports: [IonIcon, TextModelDirective],
  templateUrl: './chat-composer.component.html',
  styleUrl: './chat-composer.component.scss',
})
export class ChatComposerComponent {
  protected readonly attachments = inject(Attachments);

  readonly chat = input.required<Chat>();

  protected readonly icons = {
    attachOutline,
    cameraOutline,
    closeOutline,
    folderOutline,
    imageOutline,
    micOutline,
    send,
    textOutline,
    videocamOutline,
  };
  protected readonly showAttach = linkedSignal({ source: this.chat, computation: () => false });
  protected readonly isVoiceMode = linkedSignal({ source: this.chat, computation: () => false });
  protected readonly recordLabel = computed(() => {
    const { isRecording, take } = this.chat().recorder;
    if (isRecording()) return '点击停止';
    return take() ? '点击重录' : '点击录音';
  });

  protected switchMode(): void {
    this.chat().recorder.stop();
    this.chat().recorder.drop();
    this.isVoiceMode.update((isVoiceMode) => !isVoiceMode);
  }

  protected attach(upload: Attachment): void {
    this.showAttach.set(false);
    void this.chat().sendAttachment(upload);
  }

  protected submit(event: Event): void {
    event.preventDefault();
    void this.chat().sendMessage();
  }
}
