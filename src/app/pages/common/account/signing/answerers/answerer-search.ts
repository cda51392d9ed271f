import { inject, signal } from '@angular/core';
import { firstValueFrom, tap } from 'rxjs';
import type { AnswererQuery } from '@/records/answerer';
import { isOk, type PageQuery } from '@/records/api-response';
import { AnswererService } from '@/services/api/answerer.service';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { PagedList } from '@/shared/lists/paged-list';
import { OnlineMarks } from '@/shared/user/online-marks';

/** The search among the certified answerers, with its filters. */
export class AnswererSearch {
  private readonly answerers = inject(AnswererService);
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  /** As they were when the search began: its later pages must not follow what is being typed. */
  private filters: Partial<AnswererQuery> = {};
  private locating?: symbol;

  readonly account = signal('');
  readonly cityCode = signal('');
  readonly isCharityOnly = signal(false);
  readonly marks = new OnlineMarks();
  readonly list = new PagedList((query: PageQuery) => this.loadPage(query), {
    idOf: ({ id }) => id,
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
    if (this.locating) return (this.locating = undefined);
    if (this.cityCode()) this.cityCode.set('');
    else if (!(await this.locationCity())) return;
    this.searchAnswererList();
  }

  private async locationCity(): Promise<boolean> {
    const request = (this.locating = Symbol());
    const answer = await firstValueFrom(this.users.locationCity());
    if (request !== this.locating) return false;
    this.locating = undefined;
    if (isOk(answer)) this.cityCode.set(answer.cityCode);
    else this.utils.showToast(answer.msg);
    return isOk(answer);
  }

  private loadPage(query: PageQuery) {
    return this.answerers.search({ ...query, state: '2', ...this.filters }).pipe(
      tap((answer) => {
        if (isOk(answer)) void this.marks.check(answer.rows.map(({ userId }) => userId));
        else this.utils.showToast(answer.msg);
      }),
    );
  }
}
