import { Component, ElementRef, computed, inject, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { LabelStripComponent } from '@/components/label-strip/label-strip.component';
import { TaskList } from '@/pages/common/tasks/task-list';
import { TaskListEndComponent } from '@/pages/common/tasks/task-list-end.component';
import type { QuestionQueueItem } from '@/records/question';
import { AnswererService } from '@/services/api/answerer.service';
import { AskerService } from '@/services/api/asker.service';
import { Engagement } from '@/services/core/engagement';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';
import { homeLabelPicker } from '../home-labels';
import { TaskCardComponent } from './task-card.component';

/** The tasks on the phone's home: an answerer takes them, an asker reads along. It fills its place and scrolls by itself. */
@Component({
  selector: 'tasks-pool',
  imports: [IonContent, LabelStripComponent, RefresherComponent, TaskCardComponent, TaskListEndComponent],
  templateUrl: './tasks-pool.component.html',
  styleUrls: ['../list.scss', './tasks-pool.component.scss'],
})
export class TaskPoolPage {
  private readonly answerers = inject(AnswererService);
  private readonly askers = inject(AskerService);
  private readonly engagement = inject(Engagement);
  private readonly links = inject(PageLinks);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Whether the host shows this list at present. */
  readonly showRefresher = input(false);

  protected readonly list = new TaskList({
    my: () => (GlobalData.isTea() ? this.answerers.my() : this.askers.my()),
    source: 'queryTasksPage',
    onUncertified: ({ sceneName, labelName }) => this.openLabels(['需认证', sceneName, labelName].join('')),
  });
  protected readonly lacksLabels = computed(
    () => this.list.labelRead.status() === 'resolved' && !this.list.hasLabels(),
  );

  constructor() {
    void this.loadLabelList();
    onScreen({ changed: () => this.loadLabelList() });
  }

  protected gradTry(task: QuestionQueueItem): void {
    if (task.id && GlobalData.isTea()) void this.list.gradConfirm(task);
    else void this.links.go('chat', { questionId: task.questionId });
  }

  protected openLabels(msg?: string): void {
    void this.links.go(homeLabelPicker(), { msg });
  }

  private async loadLabelList(): Promise<void> {
    // Whoever has gone on without labels isn't led there again by each push.
    const lackedLabels = this.lacksLabels();
    const hasArrived = await this.list.loadLabelList();
    if (!hasArrived || this.list.hasLabels() || lackedLabels) return;
    // A list that is hidden, covered or gone leads nobody away from what they are looking at.
    if (this.host.getClientRects().length && !this.engagement.isEngaged()) this.openLabels();
  }
}
