import { Kind, type Stored } from '../frame/store';

/** One user has named another as family. */
interface Binding extends Stored {
  userId: string;
  partnerId: string;
}

export const bindings = new Kind<Binding>('binding', { owners: ['userId', 'partnerId'] });

/** Whether either has bound the other. */
export function areBound(one: string, other: string): boolean {
  const hasBound = (userId: string, partnerId: string) =>
    !!bindings.find((binding) => binding.userId === userId && binding.partnerId === partnerId);
  return hasBound(one, other) || hasBound(other, one);
}
