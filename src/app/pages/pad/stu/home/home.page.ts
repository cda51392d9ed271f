import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { diamondOutline } from 'ionicons/icons';
import { DispatchAssignmentComponent } from '@/components/dispatch/dispatch-assignment.component';
import { DispatchDialogComponent } from '@/components/dispatch/dispatch-dialog.component';
import { PageLinks } from '@/services/core/page-link';
import { onScreen } from '@/shared/screen/on-screen';
import type { WorkspaceQuery } from '../../common/workspace/workspace';
import { WorkspaceFrameComponent } from '../../common/workspace/workspace-frame.component';
import { AppShelf } from '../shelf/app-shelf';
import { ResourcesComponent } from '../shelf/resources.component';
import { ShelfComponent } from '../shelf/shelf.component';
import { AskSheetComponent } from './ask-sheet.component';
import { AskerWorkspace } from './asker-workspace';
import { FirstGuideComponent } from './first-guide.component';
import { SlidesComponent } from './slides.component';

/** The asker's workspace on a tablet, and beside it the learning links and the apps. */
@Component({
  selector: 'app-pad-stu-home',
  imports: [
    AskSheetComponent,
    DispatchAssignmentComponent,
    DispatchDialogComponent,
    FirstGuideComponent,
    IonIcon,
    ResourcesComponent,
    ShelfComponent,
    SlidesComponent,
    WorkspaceFrameComponent,
  ],
  templateUrl: './home.page.html',
  styleUrl: './home.page.scss',
})
export default class StuHomePage {
  private readonly links = inject(PageLinks);
  protected readonly shelf = new AppShelf();
  protected readonly workspace = new AskerWorkspace();

  readonly data = input<WorkspaceQuery>({});

  protected readonly membershipIcon = diamondOutline;

  constructor() {
    onScreen(() => this.shelf.load());
  }

  protected openMembershipPage(): void {
    void this.links.modal('stuMembership', { showType: 1 });
  }
}
