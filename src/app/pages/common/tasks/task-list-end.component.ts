import { Component, input, output } from '@angular/core';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import type { TaskList } from './task-list';

/** Stands below the tasks and says what is missing, tasks or labels. Its content is what to say to a user without labels. */
@Component({
  selector: 'app-task-list-end',
  imports: [ListEndComponent, LoadStateComponent, NoDataComponent],
  host: { style: 'display: block' },
  template: `
    @let held = list().held;
    @if (list().hasLabels()) {
      <app-list-end
        [list]="list().tasks"
        emptyText="下拉刷新"
        [loadingText]="list().rows().length ? '奋力加载中...' : '正在奋力加载...'"
      />
    } @else {
      <app-load-state
        [state]="held.state()"
        [failure]="held.failure()"
        loadingText="正在奋力加载..."
        (retry)="retry.emit()"
      >
        <app-no-data><ng-content /></app-no-data>
      </app-load-state>
    }
  `,
})
export class TaskListEndComponent {
  readonly list = input.required<TaskList>();
  /** The labels could not be loaded, and the user tries again. */
  readonly retry = output();
}
