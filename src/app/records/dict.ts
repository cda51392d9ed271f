import type { Maybe } from '@/basics/values';
import type { PageQuery } from './api-response';
import type { UserType } from './user';

/** The server's dictionaries: freight companies, guide videos, and the categories of the app store. */
export type DictType = 'FREIGHT_LIST' | 'SYS_GUIDE_URL' | 'velko_app_categories';

/** One row of a dictionary. */
export interface DictData {
  /** Shown to the user, or a key that the page looks up. */
  dictLabel: string;
  dictValue: string;
}

/** One help entry. */
export interface QaInfo {
  id: string;
  title: string;
  /** A short category, or empty. */
  kinds: string;
  /** HTML. */
  content: string;
}

/** Asks for the published (`state` "1") help entries of a role. */
export interface QaQuery extends PageQuery {
  state: '1';
  scope: Maybe<UserType>;
  title?: string;
}

/** One setting of the system, such as "SERVICE_TEL_NUMBER". */
export interface SettingInfo {
  code: string;
  contents: string;
}
