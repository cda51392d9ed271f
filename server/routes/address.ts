import type { Data } from '@/records/api-response';
import type { AddressDraft, UserAddress } from '@/records/user';
import { addresses, addressesOf, makeDefault, ownAddress } from '../data/addresses';
import { matches, sized, text } from '../frame/fields';
import type { Fields, Routes } from '../frame/operation';

export const address: Routes = {
  'POST /velko/address/loadMine': ({ userId, body }): Data<UserAddress[]> => ({
    data: addressesOf(userId).filter(({ kinds }) => matches(body['kinds'], kinds)),
  }),
  // A form's copy may be older than the choice of the default, so saving never takes that away.
  'POST /velko/address/save': ({ userId, body }): Data<string> => {
    const id = text(body['id']);
    const saved = id
      ? addresses.update(ownAddress(userId, id).id, entries(body))
      : addresses.add({ ...entries(body), userId, kinds: addressesOf(userId).length ? '0' : '1' });
    if (text(body['kinds']) === '1') makeDefault(saved);
    return { data: saved.id };
  },
  'POST /velko/address/delete': ({ userId, body }): void => addresses.remove(ownAddress(userId, text(body['id'])).id),
  'POST /velko/address/setDefault': ({ userId, body }): void => makeDefault(ownAddress(userId, text(body['id']))),
};

function entries(body: Fields): Omit<AddressDraft, 'id' | 'kinds'> {
  const entry = (name: keyof AddressDraft) => sized(body[name], 1, Infinity, '您需要补全所有信息哦');
  return {
    liaison: entry('liaison'),
    tel: entry('tel'),
    province: entry('province'),
    city: entry('city'),
    area: entry('area'),
    address: entry('address'),
  };
}
