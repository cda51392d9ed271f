import { Component, input } from '@angular/core';
import { RatingFieldsComponent } from '@/components/evaluation/rating-fields.component';
import type { LessonExit } from './lesson-exit';

/** The asker's last step in a lesson. It masks the board and leaves the tools in reach; only the rating closes it. */
@Component({
  selector: 'app-rating-panel',
  imports: [RatingFieldsComponent],
  template: `
    <div class="confirm-content" role="dialog" aria-label="评价打分">
      <h2 class="title">评价打分</h2>
      <app-rating-fields
        [isUncounted]="exit().isUncounted()"
        [solved]="exit().solved()"
        (solvedChange)="exit().solvedChange($event)"
        [(stars)]="exit().stars"
      />
      <div class="btns">
        <button type="button" class="post" [disabled]="exit().posting.busy()" (click)="exit().postEvaluate()">
          提交评价
        </button>
      </div>
    </div>
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      z-index: var(--velko-z-room-panel);
      background: color-mix(in srgb, var(--velko-surface) 30%, transparent);
    }

    .confirm-content {
      width: 40%;
      min-width: 256px;
    }
  `,
})
export class RatingPanelComponent {
  readonly exit = input.required<LessonExit>();
}
