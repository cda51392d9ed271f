import { Component, computed, inject, input, output } from '@angular/core';
import { DatetimeFormatPipe } from '@/pipes/datetime-format.pipe';
import { levelName } from '@/records/answerer';
import { purchaseCycleName, purchaseStateName, type MemberInfo, type PlanLabel } from '@/records/membership';
import { MEMBERSHIP_WORDING } from '../membership-wording';

/** One purchase, with the actions that its state allows. */
@Component({
  selector: 'app-purchase-card',
  imports: [DatetimeFormatPipe],
  host: { role: 'article', '[class.over]': 'isOver()' },
  templateUrl: './purchase-card.component.html',
  styleUrl: './purchase-card.component.scss',
})
export class PurchaseCardComponent {
  protected readonly wording = inject(MEMBERSHIP_WORDING);

  readonly purchase = input.required<MemberInfo>();
  readonly labels = input.required<PlanLabel[]>();
  readonly pay = output();
  readonly renew = output();
  readonly refund = output();
  readonly remove = output();

  protected readonly isOver = computed(() => ['-1', '-2'].includes(this.purchase().state));
  protected readonly names = computed(() => {
    const { state, answererLevel, cycleType } = this.purchase();
    const labels = this.labels().map(({ name }) => name);
    return {
      state: purchaseStateName(state),
      level: levelName(answererLevel),
      cycle: purchaseCycleName(cycleType),
      labels: labels.join('、'),
    };
  });
}
