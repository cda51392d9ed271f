import { Component } from '@angular/core';
import { PAGES } from '@/app.pages';
import { WorkspaceFrameComponent } from '../../common/workspace/workspace-frame.component';

/** The answerer's workspace on a tablet. */
@Component({
  selector: 'app-pad-tea-home',
  imports: [WorkspaceFrameComponent],
  template: `<app-workspace-frame heading="答主工作台" [labels]="labels" />`,
})
export default class TeaHomePage {
  protected readonly labels = PAGES.padTeaLabels;
}
