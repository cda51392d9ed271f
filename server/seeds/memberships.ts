import type { Cycle, MemberState } from '@/records/membership';
import { cycleFrom, plans, purchases, type CyclePrice } from '../data/money/memberships';
import { DAY, timeText } from '../frame/time';
import { PEOPLE } from './people';
import { PLANS, type SeededPlan } from './plan-table';

/** The one that began 55 days ago is over by now. */
const BOUGHT: [buyer: { id: string }, SeededPlan, Cycle, MemberState, daysAgo: number][] = [
  [PEOPLE.pupil, PLANS.english, 'y', '1', 20],
  [PEOPLE.secondPupil, PLANS.university, 'm', '1', 55],
  [PEOPLE.secondPupil, PLANS.summer, 'm', '-1', 40],
  [PEOPLE.secondPupil, PLANS.seniorScience, 'm', '0', 1],
];

export function seedMemberships(): void {
  for (const plan of Object.values<SeededPlan>(PLANS)) {
    const { id, title, labels, level, slots, isOffSale } = plan;
    const terms = { labelCodes: labels.map(({ labelCode }) => labelCode), answererLevel: level, answererNum: slots };
    const content = '套餐周期内，答疑不限时间、不限次数。';
    plans.add({ id, title, content, ...terms, prices: pricesOf(plan), isOnSale: !isOffSale });
  }
  for (const [buyer, plan, cycle, state, daysAgo] of BOUGHT) {
    const createTime = timeText(Date.now() - daysAgo * DAY);
    const price = pricesOf(plan).find(({ cycleType }) => cycleType === cycle)!;
    const terms = { ...price, ...cycleFrom(createTime, cycle) };
    purchases.add({ userId: buyer.id, memId: plan.id, state, renewFlag: '0', createTime, ...terms });
  }
}

function pricesOf({ prices }: SeededPlan): CyclePrice[] {
  return Object.entries(prices).map(([cycle, [price, listPrice]]) => ({
    cycleType: cycle as Cycle,
    priceFen: price * 100,
    listPriceFen: listPrice * 100,
  }));
}
