import { computed, inject } from '@angular/core';
import type { ChannelMemberInfo } from '@/records/channel';
import { GlobalData } from '@/services/core/global-data';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading } from '@/shared/reading';
import { ByRole } from '../by-role';
import { ALL_LABELS_PAGE, foldRows, isLive, type Membership, type Role } from '../member-rows';

/** A channel's askers or its answerers, page by page, and whether the user is one of them. */
export class MemberList {
  private readonly byRole = inject(ByRole);
  private readonly viewer = inject(GlobalData).userProfile;

  /** The user's own rows, which may stand on any page. */
  readonly own = new Reading(
    (channelCode) =>
      channelCode &&
      this.byRole.searchMembers(this.role, { ...ALL_LABELS_PAGE, channelCode, userId: this.viewer().userId ?? '' }),
    { about: () => this.channelCode() },
  );
  readonly pages = new PagedList<ChannelMemberInfo>((query) =>
    this.byRole.searchMembers(this.role, { ...query, channelCode: this.channelCode() }),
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
    () => !!this.own.value()?.rows.some((row) => row.userId === this.viewer().userId && isLive(row)),
  );

  constructor(
    readonly role: Role,
    private readonly channelCode: () => string,
  ) {}
}
