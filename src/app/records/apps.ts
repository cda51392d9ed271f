import type { Maybe } from '@/basics/values';

/** An app of the tablet's store. */
export interface StoreAppInfo {
  id: string;
  name: string;
  logo: string;
  /** The name under which a device knows the app. It joins store, list and device. */
  packageName: string;
  /** Where the installation package lies, or empty. */
  url: string;
}

/** The store's app `appId` on a user's list. */
export interface MyAppInfo extends StoreAppInfo {
  appId: string;
  userId: string;
  /** The JSON text of an `AppUsageCfg`. */
  cfg: string;
}

export type NewMyApp = Omit<MyAppInfo, 'userId'>;

/** The limits on an app's use. The server only keeps them. */
export interface AppUsageCfg {
  trigger: number;
  time1: string | null;
  time2: string | null;
  count: number;
  minute: number;
}

export const NO_USAGE_LIMITS: AppUsageCfg = { trigger: 0, time1: null, time2: null, count: 0, minute: 0 };

/** The store page counts pages in `currentPage`, where all other lists say `pageNum`. */
export interface AppsQuery {
  currentPage: number;
  pageSize: number;
  total?: number;
}

/** `kinds` is a category. An empty filter lets all apps pass. */
export interface StoreQuery extends AppsQuery {
  kinds: string;
  name: string;
}

type Package = { packageName?: string };

/** Whether an installed app is shown: the last part of its package name holds an entry, or the user has added it. */
export function isWhiteList(entries: Maybe<readonly string[]>, mine: Maybe<readonly Package[]>, app: Package): boolean {
  const { packageName } = app;
  if (!packageName || !entries) return false;
  const lastPart = packageName.slice(packageName.lastIndexOf('.') + 1);
  return entries.some((entry) => lastPart.includes(entry)) || !!mine?.some((own) => own.packageName === packageName);
}
