import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { trashOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { Utils } from '@/services/utils/utils';
import { ChatEntryComponent } from '@/shared/chat/parts/chat-entry.component';
import { VoicePlayerComponent } from '@/shared/voice-player/voice-player.component';
import { answerStatus } from './question-offers';
import type { QuestionThread } from './question-thread';

/** The first entries of a question's chat: the question, the nudge to raise its reward, and the answer. */
@Component({
  selector: 'app-question-cards',
  imports: [ChatEntryComponent, DefaultAvatarPipe, DefaultPicPipe, IonIcon, RelativeTimePipe, VoicePlayerComponent],
  templateUrl: './question-cards.component.html',
  styleUrl: './question-cards.component.scss',
})
export class QuestionCardsComponent {
  protected readonly utils = inject(Utils);

  readonly thread = input.required<QuestionThread>();
  readonly reward = output();
  readonly giveBack = output();
  readonly openReply = output();

  protected readonly answerStatus = answerStatus;
  protected readonly trashOutline = trashOutline;
}
