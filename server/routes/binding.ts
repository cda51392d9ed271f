import type { Page } from '@/records/api-response';
import type { BindingInfo } from '@/records/user';
import { bind, bindingInfo, bindings } from '../data/bindings';
import { knows } from '../data/acquaintances';
import { text } from '../frame/fields';
import type { Operation, Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const binding: Routes = {
  'GET /velko/binding/my': listAs('userId'),
  'GET /velko/binding/withMe': listAs('partnerId'),
  'POST /velko/binding/add': ({ userId, body, names }): void => {
    const partnerId = text(body['partnerId']).trim();
    // Binding somebody tells their number, so only who has it can.
    const isKnown = names.sentAs(partnerId) === partnerId || knows(userId, partnerId);
    bind(userId, isKnown ? partnerId : names.sentAs(partnerId));
  },
};

function listAs(side: 'userId' | 'partnerId'): Operation<Page<BindingInfo>> {
  return ({ userId, query }) => page(bindings.filter((found) => found[side] === userId).map(bindingInfo), query);
}
