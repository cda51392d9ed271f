import {
  CYCLE_MONTHS,
  type Cycle,
  type MemberInfo,
  type MemberState,
  type MembershipInfo,
  type MembershipPrice,
  type PlanLabel,
} from '@/records/membership';
import { Kind, type Stored } from '../../frame/store';
import { addMonths, timeOf, timeText } from '../../frame/time';
import { placeOf } from '../labels';

export interface CyclePrice {
  cycleType: Cycle;
  priceFen: number;
  listPriceFen: number;
}

/** A membership that the marketplace offers, or once did. */
export interface Plan extends Stored, Pick<MembershipInfo, 'title' | 'content' | 'answererLevel' | 'answererNum'> {
  labelCodes: string[];
  prices: CyclePrice[];
  isOnSale: boolean;
}

/** A user's purchase of the plan `memId`. It stays in "1" after its end: `stateOf` knows better. */
export interface Purchase extends Stored, CyclePrice, Pick<MemberInfo, 'memId' | 'state' | 'cycleBegin' | 'cycleEnd'> {
  userId: string;
  renewFlag: '0' | '1';
  /** Whether a paid renewal follows it. */
  isRenewed?: boolean;
}

export const plans = new Kind<Plan>('plan', {
  defaults: { content: '', answererLevel: '1', answererNum: 0, prices: [], isOnSale: false },
});
export const purchases = new Kind<Purchase>('purchase', {
  owners: ['userId'],
  defaults: { renewFlag: '0', cycleType: 'y', priceFen: 0, listPriceFen: 0 },
});
export const purchasesBy = purchases.index(({ userId }) => [userId]);

export function stateOf({ state, cycleEnd }: Purchase): MemberState {
  return state === '1' && cycleEnd <= timeText() ? '-2' : state;
}

/** Whether it is paid, has begun and has not ended. */
export function isRunning(purchase: Purchase): boolean {
  return stateOf(purchase) === '1' && purchase.cycleBegin <= timeText();
}

/** The user's purchases that are running, or paid and waiting for their turn. */
export function heldBy(userId: string): Readonly<Purchase>[] {
  return purchasesBy(userId).filter((purchase) => stateOf(purchase) === '1');
}

/** The user's running membership that covers a label, if there is one. */
export function coveringPurchase(userId: string, labelCode: string): Readonly<Purchase> | undefined {
  return heldBy(userId)
    .filter(isRunning)
    .find(({ memId }) => plans.get(memId)?.labelCodes.includes(labelCode));
}

export function cycleFrom(cycleBegin: string, cycleType: Cycle): Pick<Purchase, 'cycleBegin' | 'cycleEnd'> {
  return { cycleBegin, cycleEnd: timeText(addMonths(timeOf(cycleBegin), CYCLE_MONTHS[cycleType])) };
}

/** All but the slots in use, which the signings know. */
export function memberInfo(purchase: Purchase): Omit<MemberInfo, 'answererNum2'> {
  const { id, memId, cycleType, cycleBegin, cycleEnd, priceFen, listPriceFen } = purchase;
  const { title = '', answererLevel = '', answererNum = 0 } = plans.get(memId) ?? {};
  const standing = { state: stateOf(purchase), renewFlag: purchase.isRenewed ? '2' : purchase.renewFlag } as const;
  const cycle = { cycleType, cycleBegin, cycleEnd, price: priceFen / 100, initialPrice: listPriceFen / 100 };
  return { id, memId, memTitle: title, ...standing, ...cycle, answererLevel, answererNum };
}

export function planLabels({ labelCodes }: Plan): PlanLabel[] {
  return labelCodes
    .map(placeOf)
    .map(({ labelCode, labelName, sceneName }) => ({ id: labelCode, name: labelName, sceneName }));
}

export function planInfo(plan: Plan): MembershipInfo {
  const { id, title, content, answererLevel, answererNum, isOnSale } = plan;
  const names = planLabels(plan).map(({ name }) => name);
  const prices = plan.prices.map(({ cycleType, listPriceFen, priceFen }): MembershipPrice => {
    return { cycle: cycleType, price1: listPriceFen / 100, price2: priceFen / 100 };
  });
  const offer = { labelNames: names.join('、'), priceJson: JSON.stringify(prices), state: isOnSale ? '0' : '1' };
  return { id, title, content, answererLevel, answererNum, ...offer };
}
