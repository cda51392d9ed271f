import { Component, signal } from '@angular/core';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TaskPoolPage } from '@/pages/phone/home/tasks/tasks-pool.component';
import { ReloadWatch } from '@/shared/reload-watch';

/** Holds the phone's task list as the home will: it renews the list's key when something has changed. */
@Component({
  selector: 'workbench-tasks',
  imports: [PageHeaderComponent, TaskPoolPage],
  template: `
    <app-page-header heading="抢答" />
    <tasks-pool [refreshKey]="refreshKey()" [showRefresher]="true" />
  `,
})
export default class TasksPage {
  private readonly reload = new ReloadWatch();

  protected readonly refreshKey = signal('');

  ionViewWillEnter(): void {
    if (this.reload.isDue()) this.refreshKey.update((key) => String(Number(key) + 1));
  }
}
