import { computed, type Signal } from '@angular/core';
import type { ReadingStatus } from '../reading';

/** What a view needs to know of a list that is read page by page. */
export interface ListView<Row = unknown> {
  readonly rows: Signal<readonly Row[]>;
  /** "loading" while rows are missing, "reloading" while those that are shown are read again. */
  readonly state: Signal<ReadingStatus>;
  /** The server's message while the state is "error". */
  readonly failure: Signal<string>;
  /** Whether all rows are there. */
  readonly complete: Signal<boolean>;
  more(): void;
}

/** What a view shows of a list when it has fewer or other rows, or waits for more than them. */
export function viewOf(list: () => ListView, own: Partial<ListView>): ListView {
  return {
    rows: computed(() => list().rows()),
    state: computed(() => list().state()),
    failure: computed(() => list().failure()),
    complete: computed(() => list().complete()),
    more: () => list().more(),
    ...own,
  };
}
