import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { PageLinks } from '@/services/core/page-link';
import type { WorkspaceQuery } from '../../common/workspace/workspace';
import { WorkspaceFrameComponent } from '../../common/workspace/workspace-frame.component';
import { AnswererWorkspace } from './answerer-workspace';
import { AvailabilitySwitchComponent } from './availability-switch.component';

/** The answerer's workspace on a tablet. */
@Component({
  selector: 'app-pad-tea-home',
  imports: [AvailabilitySwitchComponent, IonButton, WorkspaceFrameComponent],
  template: `
    <app-workspace-frame sheds [workspace]="workspace" [query]="data()">
      <app-availability-switch tool />
      <ion-button expand="block" (click)="openPoolPage()">任务大厅</ion-button>
    </app-workspace-frame>
  `,
  styleUrl: './home.page.scss',
})
export default class TeaHomePage {
  private readonly links = inject(PageLinks);
  protected readonly workspace = new AnswererWorkspace();

  readonly data = input<WorkspaceQuery>({});

  /** The hall opens on the label that he has chosen last, mostly the workspace's. */
  protected openPoolPage(): void {
    void this.links.modal('taskPool');
  }
}
