import { computed, signal } from '@angular/core';
import { map } from 'rxjs';
import { isOk, type ApiResponse, type Page, type PageQuery } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import type { LoadState } from './load-state.component';

const PAGE_SIZE = 20;
const NEWEST_FIRST = { orderByColumn: 'create_time', isAsc: 'desc' } as const;

export interface ListOptions<Row> extends Partial<PageQuery> {
  /** For a list whose order `change` may upset on the server: with it no row is missed or shown twice. */
  idOf?: (row: Row) => string;
  /** Runs once a page stands in `rows`; never for one that failed or was overtaken. */
  onPage?: () => void;
}

/** Completes the rows of a page on their way into a list. */
export function mapRows<From, To>(complete: (row: From) => To) {
  return map((answer: ApiResponse<Page<From>>): ApiResponse<Page<To>> =>
    isOk(answer) ? { ...answer, rows: answer.rows.map(complete) } : answer,
  );
}

/** A list that is read page by page. `app-list-end` shows its state and asks for more. */
export class PagedList<Row> {
  private readonly loadedRows = signal<readonly Row[]>([]);
  private readonly phase = signal<LoadState>('idle');
  private readonly refusal = signal('');
  private readonly rowCount = signal(0);
  private pageNum = 0;
  private latest = 0;
  private mayHaveMoved = false;
  private isReload = false;

  readonly rows = this.loadedRows.asReadonly();
  readonly state = this.phase.asReadonly();
  /** The server's message while the state is "failed". */
  readonly failure = this.refusal.asReadonly();
  readonly total = this.rowCount.asReadonly();
  readonly complete = computed(() => this.state() === 'loaded' && this.rows().length >= this.total());

  /** `load` adds the list's filters to the paging members that it is given. */
  constructor(
    private readonly load: (query: PageQuery) => Answer<Page<Row>>,
    private readonly options: ListOptions<NoInfer<Row>> = {},
  ) {}

  /** Starts again at the first page. A reload of the same list keeps its rows on screen until the new ones are there. */
  reset({ keepRows = false } = {}): void {
    this.pageNum = 0;
    this.mayHaveMoved = this.isReload = false;
    this.rowCount.set(0);
    if (!keepRows) this.loadedRows.set([]);
    this.loadNextPage();
  }

  /** Reads all shown pages anew, so that the reader keeps their place. */
  reload(): void {
    this.pageNum = Math.max(0, Math.ceil(this.rows().length / (this.options.pageSize ?? PAGE_SIZE)) - 1);
    this.mayHaveMoved = false;
    this.isReload = true;
    this.loadNextPage();
  }

  /** Loads the next page, or the one that failed. */
  more(): void {
    if (this.state() !== 'loading' && !this.complete()) this.loadNextPage();
  }

  /** Changes the rows that pass the test. It never adds one. */
  change(test: (row: Row) => boolean, changes: Partial<Row>): void {
    this.mayHaveMoved ||= !!this.options.idOf;
    this.loadedRows.update((rows) => rows.map((row) => (test(row) ? { ...row, ...changes } : row)));
  }

  /** Adds a row that the server has just made at the end or the top, wherever the server lists it. It needs `idOf`. */
  append(row: Row, { atTop = false } = {}): void {
    const { idOf } = this.options;
    if (this.rows().some((shown) => idOf?.(shown) === idOf?.(row))) return;
    this.loadedRows.update((rows) => (atTop ? [row, ...rows] : [...rows, row]));
    this.rowCount.update((total) => total + 1);
    this.mayHaveMoved = true;
    // A page on its way may not know of the row yet.
    if (this.state() === 'loading') this.loadNextPage();
  }

  /** Takes out the rows that pass the test, once the server has deleted them. The others stay where they are. */
  remove(test: (row: Row) => boolean): void {
    const left = this.rows().filter((row) => !test(row));
    this.rowCount.update((total) => Math.max(0, total - (this.rows().length - left.length)));
    this.loadedRows.set(left);
    this.mayHaveMoved = true;
    // A page on its way may still hold these rows, and an emptied list must not pass for an empty one.
    if (this.state() === 'loading' || (!left.length && this.total())) this.loadNextPage();
  }

  /** An answer that a reset has overtaken is dropped. */
  private loadNextPage(): void {
    const request = ++this.latest;
    const pageNum = this.pageNum + 1;
    const { idOf, onPage, pageSize = PAGE_SIZE, ...order } = this.options;
    // Once rows have moved between the server's pages, the next page is read together with all before it.
    const readAgain = this.mayHaveMoved || this.isReload ? this.pageNum * pageSize : 0;
    const range = { pageNum: readAgain ? 1 : pageNum, pageSize: pageSize + readAgain };
    this.phase.set('loading');
    this.load({ ...NEWEST_FIRST, ...order, ...range, total: this.total() }).subscribe((answer) => {
      if (request !== this.latest) return;
      if (!isOk(answer)) {
        this.refusal.set(answer.msg);
        return this.phase.set('failed');
      }
      // Without ids, rows that were read again take the place of the shown ones.
      const startsAnew = pageNum === 1 || this.isReload || (readAgain > 0 && !idOf);
      if (startsAnew && !idOf) this.mayHaveMoved = false;
      this.isReload = false;
      const shown = startsAnew ? [] : this.rows();
      const shownIds = new Set(idOf && shown.map(idOf));
      this.pageNum = pageNum;
      this.loadedRows.set([...shown, ...answer.rows.filter((row) => !idOf || !shownIds.has(idOf(row)))]);
      // Changed rows that the server lists no more are still shown, and must not pass for those that are yet to come.
      const least = readAgain && answer.rows.length < answer.total ? this.rows().length + 1 : 0;
      // An empty page ends the list, whatever total the server claims.
      this.rowCount.set(answer.rows.length > readAgain ? Math.max(answer.total, least) : this.rows().length);
      this.phase.set('loaded');
      onPage?.();
    });
  }
}
