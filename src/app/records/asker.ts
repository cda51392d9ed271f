import type { LabelPlace } from './labels';

/** A label that a user follows as an asker. */
export interface UserAsker extends LabelPlace {
  id: string;
  userId: string;
  state: string;
  /** "Y" on a charity label, where asking is free. */
  free: 'Y' | 'N';
  createTime?: string;
  /** How many good ratings the asker has on it. */
  goodjobs?: number;
}
