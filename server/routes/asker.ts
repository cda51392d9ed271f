import type { Data } from '@/records/api-response';
import type { UserAsker } from '@/records/asker';
import { askerRow, askers, follow } from '../data/identities';
import { coveringPurchase } from '../data/money/memberships';
import { requireFinished } from '../data/questions/held-labels';
import { text } from '../frame/fields';
import { refuse, type Routes } from '../frame/operation';

export const asker: Routes = {
  'GET /velko/userAsker/my': ({ userId }): Data<UserAsker[]> => ({ data: followedBy(userId) }),
  'GET /velko/userAsker/search': ({ query }): Data<UserAsker[]> => ({ data: followedBy(text(query['userId'])) }),
  'GET /velko/userAsker/buyed': ({ userId }): Data<UserAsker[]> => ({
    data: followedBy(userId).filter(({ labelCode }) => coveringPurchase(userId, labelCode)),
  }),
  'POST /velko/userAsker': ({ userId, body }): void => follow(userId, text(body['labelCode'])),
  'DELETE /velko/userAsker/:id': ({ userId, params }): void => {
    const identity = askers.get(params['id']);
    if (identity?.userId !== userId) refuse('没有关注这个标签');
    if (coveringPurchase(userId, identity.labelCode)) refuse('已购项目 不能取消');
    requireFinished('askerId', userId, identity.labelCode);
    askers.remove(identity.id);
  },
};

function followedBy(userId: string): UserAsker[] {
  return askers.filter((identity) => identity.userId === userId).map(askerRow);
}
