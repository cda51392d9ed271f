import { computed, signal } from '@angular/core';
import { map } from 'rxjs';
import { isOk, type ApiResponse, type Page, type PageQuery } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import type { ReadingStatus } from '../reading';
import type { ListView } from './list-view';

const PAGE_SIZE = 20;
const NEWEST_FIRST = { orderByColumn: 'create_time', isAsc: 'desc' } as const;

/** A row without an id is its own. */
const ownId = (row: unknown): unknown => (row as { id?: unknown }).id ?? row;

export interface ListOptions<Row> extends Partial<PageQuery> {
  /** What tells rows apart, if not their `id`. */
  idOf?: (row: Row) => unknown;
  /** Runs once a page stands in `rows`; never for one that failed or was overtaken. */
  onPage?: () => void;
}

/** Completes the rows of a page on their way into a list. */
export function mapRows<From, To>(complete: (row: From) => To) {
  return map((answer: ApiResponse<Page<From>>): ApiResponse<Page<To>> =>
    isOk(answer) ? { ...answer, rows: answer.rows.map(complete) } : answer,
  );
}

/**
 * A list that is read page by page. A change may move rows between the server's pages, so after one everything shown is
 * read again from the start, and compared by id: the reader keeps their place, and no row is missed or shown twice.
 */
export class PagedList<Row> implements ListView<Row> {
  private readonly loadedRows = signal<readonly Row[]>([]);
  private readonly phase = signal<ReadingStatus>('idle');
  private readonly refusal = signal('');
  private readonly rowCount = signal(0);
  private readonly hasEnded = signal(false);
  private pagesShown = 0;
  private pagesWanted = 1;
  private hasChanged = false;
  private latest = 0;
  /** The ids of the rows that the reader has put away. */
  private readonly dismissed = new Set<unknown>();

  readonly rows = this.loadedRows.asReadonly();
  readonly state = this.phase.asReadonly();
  readonly failure = this.refusal.asReadonly();
  readonly total = this.rowCount.asReadonly();
  readonly complete = computed(() => this.state() === 'resolved' && this.hasEnded());

  /** `load` adds the list's filters to the paging members that it is given. */
  constructor(
    private readonly load: (query: PageQuery) => Answer<Page<Row>>,
    private readonly options: ListOptions<NoInfer<Row>> = {},
  ) {}

  /** Starts again at the first page. The same list keeps its rows on screen until the new ones are there. */
  reset({ keepRows = false } = {}): void {
    if (!keepRows) this.loadedRows.set([]);
    this.pagesShown = 0;
    this.rowCount.set(0);
    this.dismissed.clear();
    this.read(1);
  }

  /** Forgets the rows, and the answer that is on its way. */
  clear(): void {
    this.latest++;
    this.pagesShown = 0;
    this.loadedRows.set([]);
    this.phase.set('idle');
  }

  /** Reads all that is shown anew. */
  reload(): void {
    this.read(this.pagesShown || 1);
  }

  /** Reads the next page, or what has failed. */
  more(): void {
    if (this.state() === 'error') this.read(this.pagesWanted);
    else if (this.state() === 'resolved' && !this.hasEnded()) this.read(this.pagesShown + 1);
  }

  /** Changes the rows that pass the test. It never adds one. */
  change(test: (row: Row) => boolean, changes: Partial<Row>): void {
    this.put(this.rows().map((row) => (test(row) ? { ...row, ...changes } : row)));
  }

  /** Adds a row that the server has just made at the end or the top, wherever the server lists it. */
  append(row: Row, { atTop = false } = {}): void {
    const { idOf = ownId } = this.options;
    if (this.rows().some((shown) => idOf(shown) === idOf(row))) return;
    this.put(atTop ? [row, ...this.rows()] : [...this.rows(), row]);
  }

  /** Takes out the rows that pass the test, once the server has deleted them. */
  remove(test: (row: Row) => boolean): void {
    this.put(this.rows().filter((row) => !test(row)));
    // An emptied list must not pass for an empty one.
    if (!this.rows().length) this.more();
  }

  /** Takes out rows that the server goes on listing. They stay away until the list starts again. */
  dismiss(test: (row: Row) => boolean): void {
    const { idOf = ownId } = this.options;
    for (const row of this.rows().filter(test)) this.dismissed.add(idOf(row));
    this.remove(test);
  }

  private put(rows: readonly Row[]): void {
    this.rowCount.update((total) => Math.max(0, total + rows.length - this.rows().length));
    this.loadedRows.set(rows);
    this.hasChanged = true;
    // An answer on its way may not know of the change yet.
    if (this.state() === 'loading' || this.state() === 'reloading') this.read(this.pagesWanted);
  }

  /** Only the latest read counts. One that asks for no further page puts its rows in place of the shown ones. */
  private read(pages: number): void {
    const request = ++this.latest;
    const { idOf = ownId, onPage, pageSize = PAGE_SIZE, ...order } = this.options;
    const isFurther = this.pagesShown > 0 && pages > this.pagesShown;
    const startsAnew = !isFurther || this.hasChanged;
    const range = startsAnew
      ? { pageNum: 1, pageSize: pages * pageSize + this.dismissed.size }
      : { pageNum: pages, pageSize };
    this.pagesWanted = pages;
    this.phase.set(isFurther || !this.rows().length ? 'loading' : 'reloading');
    this.load({ ...NEWEST_FIRST, ...order, ...range, total: this.total() }).subscribe((answer) => {
      if (request !== this.latest) return;
      if (!isOk(answer)) {
        this.refusal.set(answer.msg);
        return this.phase.set('error');
      }
      if (!startsAnew && answer.total < this.total()) {
        // Somebody else has taken rows out, and those behind them have moved into the pages before this one.
        this.hasChanged = true;
        return this.read(pages);
      }
      const shown = isFurther ? this.rows() : [];
      const knownIds = new Set([...this.dismissed, ...shown.map(idOf)]);
      const rows = [...shown, ...answer.rows.filter((row) => !knownIds.has(idOf(row)))];
      // Rows that stand elsewhere than on the server leave its next page in doubt.
      this.hasChanged = startsAnew && rows.map(idOf).join() !== answer.rows.map(idOf).join();
      this.pagesShown = pages;
      this.loadedRows.set(rows);
      this.rowCount.set(answer.total);
      // An empty page ends the list, whatever total the server claims.
      const count = (startsAnew ? 0 : (pages - 1) * pageSize) + answer.rows.length;
      this.hasEnded.set(count >= answer.total || count <= (pages - 1) * pageSize);
      this.phase.set('resolved');
      onPage?.();
    });
  }
}
