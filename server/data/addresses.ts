import type { AddressDraft } from '@/records/user';
import { refuse } from '../frame/operation';
import { Kind, type Stored } from '../frame/store';

interface Address extends Stored, Omit<AddressDraft, 'id'> {
  userId: string;
}

export const addresses = new Kind<Address>('address', { owners: ['userId'] });

export const addressesOf = addresses.index(({ userId }) => [userId]);

/** The user's address with this id. Another's looks like none. */
export function ownAddress(userId: string, id: string): Readonly<Address> {
  const address = addresses.get(id);
  return address?.userId === userId ? address : refuse('地址不存在');
}

export function makeDefault({ id, userId }: Readonly<Address>): void {
  for (const other of addressesOf(userId).filter(({ kinds }) => kinds === '1'))
    addresses.update(other.id, { kinds: '0' });
  addresses.update(id, { kinds: '1' });
}
