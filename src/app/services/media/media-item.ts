import { getFileSuffix, split } from '@/basics/texts';
import type { Maybe } from '@/basics/values';

/** One entry of the preview. */
export interface MediaItem {
  type: 'pic' | 'voice' | 'video' | 'doc';
  url: string;
}

/** What the preview shows. `current` comes first and need not be in the list. */
export interface PreviewData {
  list: MediaItem[];
  current?: MediaItem;
}

/** Asks the storage for an office file as a PDF. */
export const AS_PDF = '?doc-convert/preview';

/** The entries of one address, or of several joined by commas. */
export function itemsOf(type: MediaItem['type'], urls: Maybe<string>): MediaItem[] {
  return split(urls, ',')
    .filter(Boolean)
    .map((url) => ({ type, url }));
}

export function documentItem(url: string): MediaItem {
  return { type: 'doc', url: getFileSuffix(url) === '.pdf' ? url : url + AS_PDF };
}
