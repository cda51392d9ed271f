import { Component, inject } from '@angular/core';
import { PAGES } from '@/app.pages';
import { HeldLabels } from '@/pages/common/labels/held-labels';
import { AnswererService } from '@/services/api/answerer.service';
import { WorkspaceFrameComponent } from '../../common/workspace/workspace-frame.component';

/** The answerer's workspace on a tablet. */
@Component({
  selector: 'app-pad-tea-home',
  imports: [WorkspaceFrameComponent],
  template: `<app-workspace-frame heading="答主工作台" [labels]="labels" [held]="held" />`,
})
export default class TeaHomePage {
  protected readonly labels = PAGES.padTeaLabels;
  protected readonly held = new HeldLabels(inject(AnswererService).my);

  ionViewWillEnter(): void {
    void this.held.load();
  }
}
