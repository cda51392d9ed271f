import { Component, inject } from '@angular/core';
import { PAGES } from '@/app.pages';
import { HeldLabels } from '@/pages/common/labels/held-labels';
import { AnswererService } from '@/services/api/answerer.service';
import { PageLinks } from '@/services/core/page-link';
import { WorkspaceFrameComponent } from '../../common/workspace/workspace-frame.component';

/** The answerer's workspace on a tablet. */
@Component({
  selector: 'app-pad-tea-home',
  imports: [WorkspaceFrameComponent],
  template: `
    <app-workspace-frame heading="答主工作台" [labels]="labels" [held]="held">
      <button type="button" class="tag yes" (click)="openPoolPage()">任务大厅</button>
    </app-workspace-frame>
  `,
})
export default class TeaHomePage {
  private readonly links = inject(PageLinks);

  protected readonly labels = PAGES.padTeaLabels;
  protected readonly held = new HeldLabels(inject(AnswererService).my);

  ionViewWillEnter(): void {
    void this.held.load();
  }

  /** Labels can be added from the hall. */
  protected async openPoolPage(): Promise<void> {
    await this.links.modal(PAGES.taskPool);
    void this.held.load();
  }
}
