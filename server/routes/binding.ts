import { bind, bindingInfo, bindings } from '../data/bindings';
import { text } from '../frame/fields';
import type { Operation, Routes } from '../frame/operation';
import { page } from '../frame/paging';

export const binding: Routes = {
  'GET /velko/binding/my': listAs('userId'),
  'GET /velko/binding/withMe': listAs('partnerId'),
  'POST /velko/binding/add': ({ userId, body }) => bind(userId, text(body['partnerId']).trim()),
};

function listAs(side: 'userId' | 'partnerId'): Operation {
  return ({ userId, query }) => page(bindings.filter((found) => found[side] === userId).map(bindingInfo), query);
}
