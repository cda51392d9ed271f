import { Component, input } from '@angular/core';
import { LoadStateComponent } from '@/shared/load-state.component';
import type { ShownRecord } from '@/shared/shown-record';

/** Stands in place of something that is on its way, has failed to come or doesn't exist. */
@Component({
  selector: 'app-missing-record',
  imports: [LoadStateComponent],
  template: `
    <app-load-state
      loadingText="努力加载中..."
      [state]="record().state()"
      [failure]="record().failure()"
      (retry)="record().load()"
    >
      <div class="no-data">
        <img src="assets/img/nodata.svg" alt="" />
        <p class="desc">未找到相应记录...</p>
      </div>
    </app-load-state>
  `,
})
export class MissingRecordComponent {
  readonly record = input.required<Pick<ShownRecord<unknown>, 'state' | 'failure' | 'load'>>();
}
