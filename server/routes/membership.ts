import type { Data } from '@/records/api-response';
import type { FinanceOrder } from '@/records/finance';
import type { MemberInfo, MembershipInfo, MembershipLabel, PlanDetail } from '@/records/membership';
import { deletePurchase, orderMembership, refundFenOf, refundPurchase } from '../data/money/membership-sales';
import {
  isRunning,
  memberInfo,
  planInfo,
  planLabels,
  plans,
  purchases,
  purchasesBy,
  type Purchase,
} from '../data/money/memberships';
import { slotsInUse } from '../data/signings';
import { financeOrder } from '../data/money/trades';
import { matches, matchesAny, oneOf, text } from '../frame/fields';
import { refuse, type Call, type Routes } from '../frame/operation';

export const membership: Routes = {
  // Who asks for state "1" takes the rows for what is covered now, which a paid cycle that has not begun is not.
  'GET /velko/member/my': ({ userId, query }): Data<MemberInfo[]> => ({
    data: purchasesBy(userId)
      .filter((purchase) => query['state'] !== '1' || isRunning(purchase))
      .map((purchase) => ({ ...memberInfo(purchase), refundable: refundFenOf(purchase) / 100 }))
      .map((info) => ({ ...info, answererNum2: info.state === '1' ? slotsInUse(userId, info.memId) : 0 }))
      .filter(({ state }) => matches(query['state'], state))
      .reverse(),
  }),
  'POST /velko/member/buy': ({ userId, body }): Data<FinanceOrder> => {
    const asRenewal = oneOf(body['renewFlag'], ['0', '1']) === '1';
    const order = orderMembership({ userId, memId: text(body['memId']) }, text(body['cycleType']), asRenewal);
    return { data: financeOrder(order) };
  },
  'POST /velko/member/refund': (call): void => refundPurchase(ownPurchase(call)),
  'POST /velko/member/delete': (call): void => deletePurchase(ownPurchase(call)),

  'POST /velko/membership/search': ({ body }): Data<MembershipInfo[]> => ({
    data: plans
      .filter(({ labelCodes }) => labelCodes.some((labelCode) => matchesAny(body['ids'], labelCode)))
      .filter(({ answererLevel }) => matches(body['answererLevel'], answererLevel))
      .map(planInfo)
      .sort((a, b) => a.title.localeCompare(b.title, 'zh')),
  }),
  'GET /velko/membership/:id': ({ params }): PlanDetail => {
    const plan = plans.get(params['id']);
    return { data: plan && planInfo(plan), labels: plan && planLabels(plan) };
  },
  'POST /velko/membership/getMembershipLabels': ({ body }): Data<MembershipLabel[]> => ({
    data: plans
      .filter(({ id }) => text(body['id']).split(',').includes(id))
      .flatMap(({ id, labelCodes }) => labelCodes.map((labelCode) => ({ memId: id, labelId: labelCode }))),
  }),
};

/** Another's looks like none. */
function ownPurchase({ userId, body }: Call): Readonly<Purchase> {
  const purchase = purchases.get(text(body['id']));
  return purchase?.userId === userId ? purchase : refuse('购买记录不存在');
}
