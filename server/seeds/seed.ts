import { users } from '../data/users';
import { atomic } from '../frame/store';
import { seedAccounts } from './accounts';
import { seedApps } from './apps';
import { seedChannels } from './channels';
import { seedArticles } from './articles';
import { seedGoods } from './goods/goods';
import { seedHelp } from './help';
import { seedNotices } from './notices';
import { seedIdentities } from './identities';
import { seedLabels } from './labels';
import { seedMemberships } from './memberships';
import { seedOrders } from './orders';
import { seedPairing } from './pairing/pairing';
import { seedPastQuestions } from './questions';
import { seedSignings } from './signings';
import { seedTasks } from './tasks';
import { seedTeam } from './team';

/** In order: later seeds build on earlier ones. */
const SEEDS: (() => void)[] = [
  seedAccounts,
  seedHelp,
  seedLabels,
  seedIdentities,
  seedMemberships,
  seedNotices,
  seedPastQuestions,
  seedTasks,
  seedSignings,
  seedTeam,
  seedChannels,
  seedArticles,
  seedPairing,
  seedGoods,
  seedOrders,
  seedApps,
];

/** Fills a new database, so that every screen has something to show on the first start. */
export function seedIfEmpty(): void {
  if (!users.all().length) atomic(() => SEEDS.forEach((seed) => seed()));
}
