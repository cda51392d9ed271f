import { jsonObject } from '@/basics/values';
import { GlobalData } from '@/services/core/global-data';
import type { DispatchManner } from './dispatch-manner';
import type { SearchClock } from './dispatch-phases';

/** Followed by the user's id, it holds the search that runs on this device. */
const SEARCH_KEY = 'velko_dispatch_question_';

/** A live question for which a teacher is being looked for. */
export interface Search {
  id: string;
  manner: DispatchManner;
}

/** A search with the clock that runs for it on this device. */
export type KeptSearch = Search & SearchClock;

export function keptSearch(userId: string | null): KeptSearch | undefined {
  return jsonObject<KeptSearch, undefined>(GlobalData.getStorageItem(SEARCH_KEY + userId), undefined);
}

export function keepSearch(userId: string | null, search: KeptSearch): void {
  GlobalData.setStorageItem(SEARCH_KEY + userId, JSON.stringify(search));
}

export function forgetSearch(userId: string | null): void {
  GlobalData.removeStorageItem(SEARCH_KEY + userId);
}
