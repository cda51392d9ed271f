import { Component } from '@angular/core';
import { PAGES } from '@/app.pages';
import { WorkspaceFrameComponent } from '../../common/workspace/workspace-frame.component';

/** The asker's workspace on a tablet. */
@Component({
  selector: 'app-pad-stu-home',
  imports: [WorkspaceFrameComponent],
  template: `<app-workspace-frame heading="学生工作台" [labels]="labels" />`,
})
export default class StuHomePage {
  protected readonly labels = PAGES.padStuLabels;
}
