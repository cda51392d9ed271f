import { ChangeDetectorRef, Component, computed, inject, input, linkedSignal, untracked } from '@angular/core';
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
import type { ChatContent } from '@/records/chat';
import { TextModelDirective } from '../../text-model.directive';
import { UploadsComponent } from '../../uploads/uploads.component';
import type { Chat } from '../chat';

/** The foot of a chat: the text or record box, and the row of attachments above it. */
@Component({
  selector: 'app-chat-composer',
  imports: [IonIcon, TextModelDirective, UploadsComponent],
  templateUrl: './chat-composer.component.html',
  styleUrl: './chat-composer.component.scss',
})
export class ChatComposerComponent {
  private readonly changes = inject(ChangeDetectorRef);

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
  /** A note that waits must be seen, for it goes with the next send. */
  protected readonly isVoiceMode = linkedSignal({
    source: this.chat,
    computation: ({ recorder }) => !!untracked(recorder.take),
  });
  protected readonly recordLabel = computed(() => {
    const { isRecording, take } = this.chat().recorder;
    if (isRecording()) return '点击停止';
    return take() ? '点击重录' : '点击录音';
  });

  protected switchMode(): void {
    this.chat().recorder.stop();
    this.chat().recorder.clear();
    this.isVoiceMode.update((isVoiceMode) => !isVoiceMode);
  }

  protected attach(kind: 'picture' | 'video' | 'file', chooser: HTMLInputElement): void {
    this.chat().draft.attachments[kind](chooser, this.beginFile());
  }

  protected photograph(): void {
    this.chat().draft.attachments.photograph(this.beginFile());
  }

  protected submit(event: Event): void {
    event.preventDefault();
    // On a busy device the last word and the tap arrive together. Unseen by the field's binding, the word would stay there.
    this.changes.detectChanges();
    void this.chat().sendMessage();
  }

  /** Answers the way to send the file that is being picked, to this chat and with what its field says now. */
  private beginFile(): (file: ChatContent) => void {
    this.showAttach.set(false);
    const chat = this.chat();
    // Now, not when the file is stored: by then she may be speaking about it.
    chat.recorder.stop();
    const words = chat.draft.mark();
    return (file) => void chat.sendAttachment(file, words);
  }
}
