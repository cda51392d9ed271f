import { Component, input } from '@angular/core';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import type { ShownRecord } from '@/shared/lists/shown-record';

/** Stands in place of something that is on its way, has failed to come or doesn't exist. */
@Component({
  selector: 'app-missing-record',
  imports: [LoadStateComponent, NoDataComponent],
  template: `
    <app-load-state
      loadingText="努力加载中..."
      [state]="record().state()"
      [failure]="record().failure()"
      (retry)="record().load()"
    >
      <app-no-data text="未找到相应记录..." />
    </app-load-state>
  `,
})
export class MissingRecordComponent {
  readonly record = input.required<Pick<ShownRecord<unknown>, 'state' | 'failure' | 'load'>>();
}
