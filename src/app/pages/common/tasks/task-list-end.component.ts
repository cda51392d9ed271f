import { Component, input } from '@angular/core';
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
    @if (list().hasLabels()) {
      <app-list-end
        [list]="list().tasks"
        emptyText="下拉刷新"
        [loadingText]="list().rows().length ? '奋力加载中...' : '正在奋力加载...'"
      />
    } @else {
      <app-load-state [of]="list().labelRead" loadingText="正在奋力加载...">
        <app-no-data><ng-content /></app-no-data>
      </app-load-state>
    }
  `,
})
export class TaskListEndComponent {
  readonly list = input.required<TaskList>();
}
