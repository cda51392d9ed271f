import type { QaInfo } from '@/services/dict';
import type { UserType } from '@/services/user';
import { Kind, type Stored } from '../store';

export interface HelpEntry extends Stored, QaInfo {
  /** The role that it is written for, or empty for everybody. */
  scope: UserType | '';
  sortSn: number;
}

export const helpEntries = new Kind<HelpEntry>('help');
