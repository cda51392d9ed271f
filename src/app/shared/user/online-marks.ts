import { inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';

/** Which of a screen's people were online when they were last asked about. */
export class OnlineMarks {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly online = signal<Record<string, boolean>>({});
  /** The latest check of each user, so that a slow answer doesn't overwrite a newer one. */
  private readonly lastCheck = new Map<string, symbol>();

  has(userId: string): boolean {
    return this.online()[userId] === true;
  }

  /** Marks these users anew and leaves the others, so a list checks each page as it comes. */
  async check(userIds: readonly string[]): Promise<void> {
    const ids = [...new Set(userIds.filter(Boolean))];
    if (!ids.length) return;
    const check = Symbol();
    ids.forEach((id) => this.lastCheck.set(id, check));
    const answer = await firstValueFrom(this.users.whoOnline({ ids: ids.join() }));
    if (!isOk(answer)) this.utils.showToast(answer.msg);
    const found = new Set(isOk(answer) ? answer.data.map(({ id }) => id) : []);
    const marks = ids.filter((id) => this.lastCheck.get(id) === check).map((id) => [id, found.has(id)]);
    this.online.update((online) => ({ ...online, ...Object.fromEntries(marks) }));
  }
}
