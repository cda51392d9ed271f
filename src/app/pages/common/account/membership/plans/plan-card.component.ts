import { Component, inject, input, output } from '@angular/core';
import { levelName } from '@/records/answerer';
import { planCycleName, type MembershipPrice } from '@/records/membership';
import { MEMBERSHIP_WORDING } from '../membership-wording';
import type { PlanOffer } from './plan-search';

/** One plan, with its cycles to choose from. */
@Component({
  selector: 'app-plan-card',
  host: { role: 'article' },
  templateUrl: './plan-card.component.html',
  styleUrl: './plan-card.component.scss',
})
export class PlanCardComponent {
  protected readonly wording = inject(MEMBERSHIP_WORDING);

  readonly plan = input.required<PlanOffer>();
  readonly choose = output<MembershipPrice>();
  readonly buy = output();

  protected readonly levelName = levelName;
  protected readonly planCycleName = planCycleName;
}
