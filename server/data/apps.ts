import type { MyAppInfo, StoreAppInfo } from '@/records/apps';
import type { ResLinkInfo } from '@/records/discover';
import { refuse } from '../frame/operation';
import { Kind, type Stored } from '../frame/store';

export interface StoreApp extends Stored, StoreAppInfo {
  /** A value of the dictionary "velko_app_categories". */
  kinds: string;
}

export const storeApps = new Kind<StoreApp>('storeApp');

/** Each id is a word that admits a tablet's own apps to the shelf. */
export const whiteListEntries = new Kind<Stored>('appWhiteListEntry');

const myApps = new Kind<Stored & MyAppInfo>('myApp', { owners: ['userId'] });

export const appsOf = myApps.index(({ userId }) => [userId]);

export const resLinks = new Kind<Stored & ResLinkInfo>('resLink');

/** The tablet installs whatever lies at the row's address, so nothing but `cfg` is taken from the user. */
export function addMyApp(userId: string, appId: string, cfg: string): void {
  const { name, logo, packageName, url } = storeApps.get(appId) ?? refuse('应用不存在');
  if (appsOf(userId).some((own) => own.packageName === packageName)) return;
  myApps.add({ userId, appId, name, logo, packageName, url, cfg });
}

/** Another's row looks like none. */
export function removeMyApp(userId: string, id: string): void {
  if (myApps.get(id)?.userId !== userId) refuse('应用不存在');
  myApps.remove(id);
}
