import { computed, signal } from '@angular/core';
import { isOk, type Page, type PageQuery } from '@/services/api-response';
import type { Answer } from '@/services/http.service';

const NEWEST_FIRST = { pageSize: 20, orderByColumn: 'create_time', isAsc: 'desc' } as const;

/** A list that is read page by page. `app-list-end` shows its state and asks for more. */
export class PagedList<Row> {
  private readonly loadedRows = signal<readonly Row[]>([]);
  private readonly phase = signal<'idle' | 'loading' | 'loaded' | 'failed'>('idle');
  private readonly refusal = signal('');
  private readonly rowCount = signal(0);
  private pageNum = 0;
  private latest = 0;

  readonly rows = this.loadedRows.asReadonly();
  readonly state = this.phase.asReadonly();
  /** The server's message while the state is "failed". */
  readonly failure = this.refusal.asReadonly();
  readonly total = this.rowCount.asReadonly();
  readonly complete = computed(() => this.state() === 'loaded' && this.rows().length >= this.total());

  /** `load` adds the list's filters to the paging members that it is given. */
  constructor(
    private readonly load: (query: PageQuery) => Answer<Page<Row>>,
    private readonly options: Partial<PageQuery> = {},
  ) {}

  /** Starts again at the first page. A reload of the same list keeps its rows on screen until the new ones are there. */
  reset({ keepRows = false } = {}): void {
    this.pageNum = 0;
    this.rowCount.set(0);
    if (!keepRows) this.loadedRows.set([]);
    this.loadNextPage();
  }

  /** Loads the next page, or the one that failed. */
  more(): void {
    if (this.state() !== 'loading' && !this.complete()) this.loadNextPage();
  }

  /** Changes the rows that pass the test. It never adds one. */
  change(test: (row: Row) => boolean, changes: Partial<Row>): void {
    this.loadedRows.update((rows) => rows.map((row) => (test(row) ? { ...row, ...changes } : row)));
  }

  /** An answer that a reset has overtaken is dropped. */
  private loadNextPage(): void {
    const request = ++this.latest;
    const pageNum = this.pageNum + 1;
    this.phase.set('loading');
    this.load({ ...NEWEST_FIRST, ...this.options, pageNum, total: this.total() }).subscribe((answer) => {
      if (request !== this.latest) return;
      if (!isOk(answer)) {
        this.refusal.set(answer.msg);
        return this.phase.set('failed');
      }
      this.pageNum = pageNum;
      this.loadedRows.update((rows) => (pageNum === 1 ? answer.rows : [...rows, ...answer.rows]));
      // An empty page ends the list, whatever total the server claims.
      this.rowCount.set(answer.rows.length ? answer.total : this.rows().length);
      this.phase.set('loaded');
    });
  }
}
