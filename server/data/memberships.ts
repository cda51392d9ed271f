import { Kind, type Stored } from '../frame/store';
import { timeText } from '../frame/time';

/** A membership on sale. */
export interface Plan extends Stored {
  title: string;
  labelCodes: string[];
}

/** A user's purchase of a plan. */
export interface Purchase extends Stored {
  userId: string;
  /** The plan. */
  memId: string;
  /** Awaiting payment, active, refunded, expired. */
  state: '0' | '1' | '-1' | '-2';
  cycleBegin: string;
  cycleEnd: string;
}

export const plans = new Kind<Plan>('plan');
export const purchases = new Kind<Purchase>('purchase', { owners: ['userId'] });

/** The user's running membership that covers a label, if there is one. */
export function coveringPurchase(userId: string, labelCode: string): Readonly<Purchase> | undefined {
  const now = timeText();
  return purchases
    .filter((purchase) => purchase.userId === userId && purchase.state === '1')
    .filter(({ cycleBegin, cycleEnd }) => cycleBegin <= now && now <= cycleEnd)
    .find(({ memId }) => plans.get(memId)?.labelCodes.includes(labelCode));
}
