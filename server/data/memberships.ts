import type { MemberInfo, MembershipInfo } from '@/records/membership';
import { Kind, type Stored } from '../frame/store';
import { timeText } from '../frame/time';

/** A membership on sale. */
export interface Plan extends Stored, Pick<MembershipInfo, 'title' | 'answererLevel' | 'answererNum'> {
  labelCodes: string[];
}

/** A user's purchase of the plan `memId`. */
export interface Purchase
  extends Stored, Pick<MemberInfo, 'memId' | 'state' | 'renewFlag' | 'cycleType' | 'cycleBegin' | 'cycleEnd'> {
  userId: string;
  priceFen: number;
  listPriceFen: number;
}

export const plans = new Kind<Plan>('plan', { defaults: { answererLevel: '1', answererNum: 0 } });
export const purchases = new Kind<Purchase>('purchase', {
  owners: ['userId'],
  defaults: { renewFlag: '0', cycleType: 'y', priceFen: 0, listPriceFen: 0 },
});

/** Whether it is paid, has begun and has not ended. */
export function isRunning({ state, cycleBegin, cycleEnd }: Purchase): boolean {
  const now = timeText();
  return state === '1' && cycleBegin <= now && now <= cycleEnd;
}

/** The user's running membership that covers a label, if there is one. */
export function coveringPurchase(userId: string, labelCode: string): Readonly<Purchase> | undefined {
  return purchases
    .filter((purchase) => purchase.userId === userId && isRunning(purchase))
    .find(({ memId }) => plans.get(memId)?.labelCodes.includes(labelCode));
}

export function memberInfo(purchase: Purchase): MemberInfo {
  const { id, memId, renewFlag, cycleType, cycleBegin, cycleEnd, priceFen, listPriceFen } = purchase;
  const { title = '', answererLevel = '', answererNum = 0 } = plans.get(memId) ?? {};
  const state = purchase.state === '1' && cycleEnd < timeText() ? '-2' : purchase.state;
  const cycle = { cycleType, cycleBegin, cycleEnd, price: priceFen / 100, initialPrice: listPriceFen / 100 };
  return { id, memId, memTitle: title, state, renewFlag, ...cycle, answererLevel, answererNum, answererNum2: 0 };
}
