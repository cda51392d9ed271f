import { inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { MemberAnswerer } from '@/records/answerer';
import { isOk, type Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import type { LoadState } from '@/shared/load-state.component';
import { OnlineMarks } from '@/shared/online-marks';

/** The user's signings on one side, and who of the other side is online. */
export class SigningList {
  private readonly utils = inject(Utils);
  private readonly marks = new OnlineMarks();
  private latest = 0;

  readonly rows = signal<readonly MemberAnswerer[]>([]);
  readonly state = signal<LoadState>('idle');
  readonly failure = signal('');

  constructor(
    private readonly list: () => Answer<Data<MemberAnswerer[]>>,
    private readonly otherSide: 'userId' | 'answererUserId',
  ) {}

  isOnline(signing: MemberAnswerer): boolean {
    return this.marks.has(signing[this.otherSide]);
  }

  /** What is shown stays until the answer is there. */
  async load(): Promise<void> {
    const request = ++this.latest;
    if (this.state() !== 'loaded') this.state.set('loading');
    const answer = await firstValueFrom(this.list());
    if (request !== this.latest) return;
    this.state.set(isOk(answer) ? 'loaded' : 'failed');
    if (!isOk(answer)) {
      this.failure.set(answer.msg);
      return this.utils.showToast(answer.msg);
    }
    this.rows.set(answer.data);
    await this.marks.check(answer.data.map((signing) => signing[this.otherSide]));
  }
}
