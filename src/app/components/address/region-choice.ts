import { computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { AddressDraft } from '@/records/user';
import { GlobalData } from '@/services/core/global-data';

/** A province, a city or an area; `pid` is the `id` of the one that it lies in. */
interface Region {
  id: string;
  name: string;
  pid?: string;
}

export type Level = 'province' | 'city' | 'area';

/** What lay within the region that is replaced goes with it. */
export function withRegion(draft: AddressDraft, level: Level, name: string): AddressDraft {
  if (!name || draft[level] === name) return draft;
  const cleared = { province: { city: '', area: '' }, city: { area: '' }, area: {} }[level];
  return { ...draft, ...cleared, [level]: name };
}

/** What the three pickers offer for an address. Names repeat across the country, so each is sought within its parent. */
export function regionChoice(draft: () => AddressDraft): Record<Level, () => Region[]> {
  const [province, cities, areas] = [load('province'), load('city'), load('area')];
  const city = computed(() => within(cities(), province(), draft().province || province().at(0)?.name));
  return { province, city, area: computed(() => within(areas(), city(), draft().city)) };
}

function load(level: Level): () => Region[] {
  return toSignal(inject(GlobalData).loadJsonFile<Region[]>(`assets/json/${level}.json`), { initialValue: [] });
}

function within(rows: Region[], parents: Region[], parentName?: string): Region[] {
  const parent = parents.findLast(({ name }) => name === parentName);
  return parent ? rows.filter(({ pid }) => pid === parent.id) : [];
}
