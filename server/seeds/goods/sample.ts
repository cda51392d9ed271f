import type { GoodsPrices } from '../../data/goods/goods';

/** A seeded goods as its teacher wrote it. */
export interface Sample {
  /** Only for one that flows name. */
  id?: string;
  title: string;
  owner: { id: string };
  label: { labelCode: string };
  /** In yuan. */
  prices?: Partial<GoodsPrices>;
  resume: string;
  /** HTML. */
  content: string;
  /** Files of `server/seeds/pictures` without their suffix, the cover first. */
  pictures: string[];
  video?: string;
  /** The name shown for each file. */
  docs?: Record<string, string>;
  daysAgo: number;
  /** From people who are not among the seeded ones. */
  likes: number;
}

/** A description: an opening paragraph, the points that are covered, and perhaps a closing paragraph. */
export function described(opening: string, points: string[], closing?: string): string {
  const list = `<ul>${points.map((point) => `<li>${point}</li>`).join('')}</ul>`;
  return `<p>${opening}</p>${list}${closing ? `<p>${closing}</p>` : ''}`;
}
