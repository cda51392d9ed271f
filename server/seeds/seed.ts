import { users } from '../data/users';
import { atomic } from '../store';
import { seedAccounts } from './accounts';

/** In order: later seeds build on earlier ones. */
const SEEDS: (() => void)[] = [seedAccounts];

/** Fills a new database, so that every screen has something to show on the first start. */
export function seedIfEmpty(): void {
  if (!users.all().length) atomic(() => SEEDS.forEach((seed) => seed()));
}
