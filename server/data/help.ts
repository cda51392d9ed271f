import type { QaInfo } from '@/records/dict';
import type { UserType } from '@/records/user';
import { Kind, type Stored } from '../frame/store';

export interface HelpEntry extends Stored, QaInfo {
  /** The role that it is written for, or empty for everybody. */
  scope: UserType | '';
  sortSn: number;
}

export const helpEntries = new Kind<HelpEntry>('help');
