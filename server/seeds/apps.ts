import { NO_USAGE_LIMITS } from '@/records/apps';
import { addMyApp, resLinks, storeApps, whiteListEntries } from '../data/apps';
import { APPS, CHOSEN_APPS, RES_LINKS, WHITE_LIST } from './app-table';
import { PEOPLE } from './people';
import { seedPicture } from './seed-files';

const logo = (key: string) => seedPicture(`apps/${key}.webp`);

export function seedApps(): void {
  for (const [key, app] of Object.entries(APPS)) storeApps.add({ ...app, logo: logo(key) });
  for (const { id } of CHOSEN_APPS) addMyApp(PEOPLE.pupil.id, id, JSON.stringify(NO_USAGE_LIMITS));
  for (const id of WHITE_LIST) whiteListEntries.add({ id });
  for (const [key, link] of Object.entries(RES_LINKS)) resLinks.add({ ...link, logo: logo(key) });
}
