import { Component, booleanAttribute, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { settingsOutline } from 'ionicons/icons';
import { ChatQuestionComponent } from '@/components/chat-question/chat-question.component';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { NativeService } from '@/services/native/native.service';
import { onScreen } from '@/shared/screen/on-screen';
import { ChannelBoxComponent } from './parts/channel-box.component';
import { PeoplePaneComponent } from './parts/people-pane.component';
import { ProfileBlockComponent } from './parts/profile-block.component';
import { QuestionColumnComponent } from './parts/question-column.component';
import type { Workspace, WorkspaceQuery } from './workspace';

/**
 * The three panels of a workspace: who, what, and the conversation. Content marked `tool` stands beside the search
 * field, all other content beneath the questions.
 */
@Component({
  selector: 'app-workspace-frame',
  imports: [
    ChannelBoxComponent,
    ChatQuestionComponent,
    IonIcon,
    PeoplePaneComponent,
    ProfileBlockComponent,
    QuestionColumnComponent,
  ],
  host: { '[class.sheds]': 'sheds()' },
  templateUrl: './workspace-frame.component.html',
  styleUrl: './workspace-frame.component.scss',
})
export class WorkspaceFrameComponent {
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);

  readonly workspace = input.required<Workspace>();
  readonly query = input.required<WorkspaceQuery>();
  /** On a narrow screen the left column and then the search field go, instead of moving closer together. */
  readonly sheds = input(false, { transform: booleanAttribute });

  protected readonly settingsOutline = settingsOutline;

  constructor() {
    const native = inject(NativeService);
    native.requestPermissions(null).subscribe();
    onScreen({ about: this.query, shown: () => this.openNamed(), entered: () => native.hideLaunchScreen() });
    onScreen({ about: this.query, read: () => this.workspace().load() });
  }

  protected openSetting(): void {
    void this.links.modal('padSetting', {}, 'autoscreen-modal');
  }

  private openNamed(): void {
    const { relationId } = this.query();
    if (relationId && this.globalData.isFlash) this.workspace().pane.show(relationId);
    this.globalData.isFlash = false;
  }
}
