import type { Data } from '@/records/api-response';
import type { MemberInfo, MembershipLabel } from '@/records/membership';
import { isRunning, memberInfo, plans, purchases } from '../data/memberships';
import { slotsInUse } from '../data/signings';
import { matches, text } from '../frame/fields';
import type { Routes } from '../frame/operation';

export const membership: Routes = {
  // Who asks for state "1" takes the rows for what is covered now, which a paid cycle that has not begun is not.
  'GET /velko/member/my': ({ userId, query }): Data<MemberInfo[]> => ({
    data: purchases
      .filter((purchase) => purchase.userId === userId && (query['state'] !== '1' || isRunning(purchase)))
      .map(memberInfo)
      .map((info) => ({ ...info, answererNum2: info.state === '1' ? slotsInUse(userId, info.memId) : 0 }))
      .filter(({ state }) => matches(query['state'], state)),
  }),
  'POST /velko/membership/getMembershipLabels': ({ body }): Data<MembershipLabel[]> => ({
    data: plans
      .filter(({ id }) => text(body['id']).split(',').includes(id))
      .flatMap(({ id, labelCodes }) => labelCodes.map((labelCode) => ({ memId: id, labelId: Number(labelCode) }))),
  }),
};
