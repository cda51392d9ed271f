import { jsonObject } from '@/basics/values';
import { GlobalData } from '@/services/core/global-data';
import type { DispatchManner } from './dispatch-manner';
import type { Assignment } from './dispatch-phases';

/** Followed by the user's id, it holds the search that runs on this device. */
const SEARCH_KEY = 'velko_dispatch_question_';

/** What a search needs to go on after a reload, with its clock and the user's choice. */
export interface KeptSearch {
  id: string;
  manner: DispatchManner;
  /** When the question was asked, in milliseconds since 1970. */
  start: number;
  canBecomeTask: boolean;
  assignment?: Assignment;
}

export function keptSearch(userId: string | null): KeptSearch | undefined {
  return jsonObject<KeptSearch, undefined>(GlobalData.getStorageItem(SEARCH_KEY + userId), undefined);
}

export function keepSearch(userId: string | null, search: KeptSearch): void {
  GlobalData.setStorageItem(SEARCH_KEY + userId, JSON.stringify(search));
}

export function forgetSearch(userId: string | null): void {
  GlobalData.removeStorageItem(SEARCH_KEY + userId);
}
