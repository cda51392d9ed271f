import { computed, inject } from '@angular/core';
import { of, tap } from 'rxjs';
import { isOk, type Agreed, type Page } from '@/records/api-response';
import type { ChannelMemberInfo } from '@/records/channel';
import { GlobalData } from '@/services/core/global-data';
import { PagedList } from '@/shared/lists/paged-list';
import { ByRole } from '../by-role';
import { Latest } from '../latest';
import { ALL_LABELS_PAGE, foldRows, isLive, type Membership, type Role } from '../member-rows';

/** A channel's askers or its answerers, page by page, and whether the user is one of them. */
export class MemberList {
  private readonly byRole = inject(ByRole);
  private readonly viewer = inject(GlobalData).userProfile;
  /** An answer that holds all of the user's own rows. */
  private readonly withOwn = new Latest<Page<ChannelMemberInfo>>();

  readonly pages = new PagedList<ChannelMemberInfo>((query) =>
    this.byRole
      .searchMembers(this.role, { ...query, channelCode: this.channelCode() })
      .pipe(tap((answer) => query.pageNum === 1 && isOk(answer) && this.findOwnRows(answer))),
  );

  /** One for each person. Removed askers stay listed. */
  readonly entries = computed((): Membership[] => {
    const rows = this.pages.rows();
    if (this.role === 'tea') return foldRows(rows);
    return rows
      .filter((row, place) => rows.findIndex(({ userId }) => userId === row.userId) === place)
      .map((row) => ({ ...row, labelNames: '', todoCount: row.state === '1' ? 1 : 0 }));
  });

  readonly holdsUser = computed(
    () => !!this.withOwn.answer()?.rows.some((row) => String(row.userId) === this.viewer().userId && isLive(row)),
  );
  /** Whether waiting would tell no more about `holdsUser`. */
  readonly hasAnswered = computed(
    () => !!this.withOwn.answer() || this.withOwn.state() === 'failed' || this.pages.state() === 'error',
  );

  constructor(
    readonly role: Role,
    private readonly channelCode: () => string,
  ) {}

  reset(): void {
    this.withOwn.clear();
    this.pages.reset();
  }

  reload(): void {
    this.withOwn.clear();
    this.pages.reload();
  }

  private findOwnRows(firstPage: Agreed<Page<ChannelMemberInfo>>): void {
    const query = { ...ALL_LABELS_PAGE, channelCode: this.channelCode(), userId: this.viewer().userId ?? '' };
    const holdsAll = firstPage.rows.length >= firstPage.total;
    void this.withOwn.load(holdsAll ? of(firstPage) : this.byRole.searchMembers(this.role, query));
  }
}
