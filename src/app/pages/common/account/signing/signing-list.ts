import { signal } from '@angular/core';
import type { MemberAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { LatestRead } from '@/shared/lists/latest-read';
import { OnlineMarks } from '@/shared/user/online-marks';

/** The user's signings on one side, and who of the other side is online. */
export class SigningList {
  private readonly marks = new OnlineMarks();
  private readonly read = new LatestRead();

  readonly rows = signal<readonly MemberAnswerer[]>([]);
  readonly state = this.read.state;
  readonly failure = this.read.failure;

  constructor(
    private readonly list: () => Answer<Data<MemberAnswerer[]>>,
    private readonly otherSide: 'userId' | 'answererUserId',
  ) {}

  isOnline(signing: MemberAnswerer): boolean {
    return this.marks.has(signing[this.otherSide]);
  }

  /** What is shown stays until the answer is there. */
  async load(): Promise<void> {
    const answer = await this.read.run(this.list());
    if (!answer) return;
    this.rows.set(answer.data);
    await this.marks.check(answer.data.map((signing) => signing[this.otherSide]));
  }
}
