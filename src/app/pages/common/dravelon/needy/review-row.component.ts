/*
 * Puts an entry's review state into words, with the time of its last update. State '3' with
 * `signFlag` '1' reads '审核通过(已组队)'; '-1' is also coloured as refused.
 */
import { Component, computed, input } from '@angular/core';
import { nameOf, type Maybe } from '@/basics/values';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { DravelonRosterInfo } from '@/records/dravelon';

const STATE_NAMES = { '1': '待审核', '2': '审核中', '3': '审核通过', '-1': '审核拒绝' };

/** How an entry's review stands, and since when. */
@Component({
  selector: 'app-review-row',
  imports: [RelativeTimePipe],
  host: { class: 'row' },
  template: `
    <span class="label" [class.refused]="entry()?.state === '-1'">
      {{ stateName() }}{{ entry()?.signFlag === '1' ? '(已组队)' : '' }}
    </span>
    <span class="note">{{ entry()?.updateTime | relativeTime }}</span>
  `,
  styles: `
    .refused {
      color: var(--velko-expense);
    }
  `,
})
export class ReviewRowComponent {
  readonly entry = input.required<Maybe<DravelonRosterInfo>>();

  /**
   * '待提交' is the name for a missing entry, so a user who hasn't applied yet still gets a row.
   */
  protected readonly stateName = computed(() => nameOf(STATE_NAMES, this.entry()?.state, '待提交'));
}
