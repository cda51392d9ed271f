import { plans, purchases } from '../data/memberships';
import { DAY, timeText } from '../frame/time';
import { LABELS } from './catalogue';
import { PEOPLE } from './people';

export function seedMemberships(): void {
  const plan = plans.add({
    title: '初中英语答疑套餐',
    labelCodes: [LABELS.english.labelCode],
    answererLevel: '3',
    answererNum: 3,
  });
  const cycle = { cycleBegin: timeText(Date.now() - 20 * DAY), cycleEnd: timeText(Date.now() + 345 * DAY) };
  const bought = { renewFlag: '0', cycleType: 'y', priceFen: 598_00, listPriceFen: 898_00 } as const;
  purchases.add({ userId: PEOPLE.pupil.id, memId: plan.id, state: '1', ...bought, ...cycle });
}
