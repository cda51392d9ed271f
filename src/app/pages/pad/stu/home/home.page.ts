import { Component, inject } from '@angular/core';
import { PAGES } from '@/app.pages';
import { HeldLabels } from '@/pages/common/labels/held-labels';
import { AskerService } from '@/services/api/asker.service';
import { WorkspaceFrameComponent } from '../../common/workspace/workspace-frame.component';

/** The asker's workspace on a tablet. */
@Component({
  selector: 'app-pad-stu-home',
  imports: [WorkspaceFrameComponent],
  template: `<app-workspace-frame heading="学生工作台" [labels]="labels" [held]="held" />`,
})
export default class StuHomePage {
  protected readonly labels = PAGES.padStuLabels;
  protected readonly held = new HeldLabels(inject(AskerService).my);

  ionViewWillEnter(): void {
    void this.held.load();
  }
}
