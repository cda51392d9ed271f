import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { play } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { firstPicture, getQuestionStateName, type QuestionQueueItem } from '@/records/question';

/** One task on the phone's home: its picture, how it stands, who asks and what it pays. */
@Component({
  selector: 'app-task-card',
  imports: [DefaultAvatarPipe, DefaultPicPipe, IonIcon],
  host: { role: 'article' },
  templateUrl: './task-card.component.html',
  styleUrl: './task-card.component.scss',
})
export class TaskCardComponent {
  readonly task = input.required<QuestionQueueItem>();
  readonly open = output();
  readonly showAsker = output();

  protected readonly playIcon = play;
  protected readonly stateName = getQuestionStateName;
  protected readonly firstPicture = firstPicture;
}
