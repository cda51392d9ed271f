import { computed, inject, signal } from '@angular/core';
import { tap } from 'rxjs';
import type { AnswererQuery } from '@/records/answerer';
import { isOk, type PageQuery } from '@/records/api-response';
import { AnswererService } from '@/services/api/answerer.service';
import { UserService } from '@/services/login/user.service';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading } from '@/shared/reading';
import { OnlineMarks } from '@/shared/user/online-marks';

/** The search among the certified answerers, with its filters. */
export class AnswererSearch {
  private readonly answerers = inject(AnswererService);
  private readonly users = inject(UserService);
  /** As they were when the search began: its later pages must not follow what is being typed. */
  private filters: Partial<AnswererQuery> = {};
  private readonly city = new Reading(() => this.users.locationCity());

  readonly account = signal('');
  readonly cityCode = computed(() => this.city.value()?.cityCode ?? '');
  readonly isCharityOnly = signal(false);
  readonly marks = new OnlineMarks();
  readonly list = new PagedList((query: PageQuery) => this.loadPage(query), {
    orderByColumn: undefined,
    isAsc: undefined,
  });

  /** `scope` is what the user can't choose: label, level and order. */
  constructor(private readonly scope: () => Partial<AnswererQuery>) {}

  /** The same search again keeps its rows on screen meanwhile. */
  searchAnswererList(): void {
    const former = JSON.stringify(this.filters);
    const chosen = { userId: this.account().trim(), cityCode: this.cityCode(), free: this.isCharityOnly() && '1' };
    this.filters = Object.fromEntries(Object.entries({ ...this.scope(), ...chosen }).filter(([, value]) => value));
    this.list.reset({ keepRows: JSON.stringify(this.filters) === former });
  }

  toggleCharity(): void {
    this.isCharityOnly.update((isOn) => !isOn);
    this.searchAnswererList();
  }

  /** A second tap while the city is being looked up takes the first one back. */
  async toggleCity(): Promise<void> {
    if (this.city.isLoading()) return this.city.clear();
    if (this.city.value()) this.city.clear();
    else if (!(await this.city.reload())) return;
    this.searchAnswererList();
  }

  private loadPage(query: PageQuery) {
    return this.answerers
      .search({ ...query, state: '2', ...this.filters })
      .pipe(tap((answer) => isOk(answer) && void this.marks.check(answer.rows.map(({ userId }) => userId))));
  }
}
