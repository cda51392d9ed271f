import { Component, booleanAttribute, inject, input, viewChild } from '@angular/core';
import { ChatQuestionComponent } from '@/components/chat-question/chat-question.component';
import { PushDispatcher } from '@/services/push/push-dispatcher';
import { whileShown } from '@/shared/screen/while-shown';
import type { Entry } from './on-entry';
import { ChannelBoxComponent } from './parts/channel-box.component';
import { PeoplePaneComponent } from './parts/people-pane.component';
import { ProfileBlockComponent } from './parts/profile-block.component';
import { QuestionColumnComponent } from './parts/question-column.component';
import type { Workspace } from './workspace';

/**
 * The three panels of a workspace: who, what, and the conversation. Content marked `tool` stands beside the search
 * field, all other content beneath the questions.
 */
@Component({
  selector: 'app-workspace-frame',
  imports: [
    ChannelBoxComponent,
    ChatQuestionComponent,
    PeoplePaneComponent,
    ProfileBlockComponent,
    QuestionColumnComponent,
  ],
  host: { '[class.sheds]': 'sheds()' },
  templateUrl: './workspace-frame.component.html',
  styleUrl: './workspace-frame.component.scss',
})
export class WorkspaceFrameComponent {
  readonly workspace = input.required<Workspace>();
  /** On a narrow screen the left column and then the search field go, instead of moving closer together. */
  readonly sheds = input(false, { transform: booleanAttribute });

  private readonly profile = viewChild.required(ProfileBlockComponent);

  constructor() {
    const pushes = inject(PushDispatcher);
    whileShown(() => {
      const question = this.workspace().pane.currentQuestion();
      return question && pushes.keepInPane(question);
    });
  }

  enter({ isFull, relationId }: Entry): void {
    if (relationId) this.workspace().pane.show(relationId);
    this.workspace().load(isFull);
    this.profile().load(isFull);
  }
}
