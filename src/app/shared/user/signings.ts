import { computed, inject, signal } from '@angular/core';
import type { MemberAnswerer } from '@/records/answerer';
import { AnswererService } from '@/services/api/answerer.service';
import { LatestRead } from '../lists/latest-read';
import { OnlineMarks } from './online-marks';

/** The other party of a signing. */
export interface SigningPartner {
  userId: string;
  name: string;
  avatar: string;
}

/** With whom the user has signed, on all labels, and who of them is online. */
export class Signings {
  private readonly answerers = inject(AnswererService);
  private readonly read = new LatestRead();
  private readonly arrived = signal<readonly MemberAnswerer[] | undefined>(undefined);

  readonly marks = new OnlineMarks();
  readonly hasArrived = computed(() => !!this.arrived());
  /** All but those that were ended. */
  readonly rows = computed(() => (this.arrived() ?? []).filter(({ state }) => state !== 'DL'));

  constructor(private readonly side: 'asker' | 'answerer') {}

  partnerOf(signing: MemberAnswerer): SigningPartner {
    return this.side === 'asker'
      ? { userId: signing.answererUserId, name: signing.answererName, avatar: signing.answererAvatar }
      : { userId: signing.userId, name: signing.userName, avatar: signing.userAvatar };
  }

  under(labelCodes: readonly string[]): MemberAnswerer[] {
    return this.rows().filter(({ labelCode }) => labelCodes.includes(labelCode));
  }

  async load(): Promise<void> {
    const { listAnswerers, listAskers } = this.answerers;
    const answer = await this.read.run(this.side === 'asker' ? listAnswerers() : listAskers({ remark: 'answerer' }));
    if (!answer) return;
    this.arrived.set(answer.data);
    await this.marks.check(this.rows().map((signing) => this.partnerOf(signing).userId));
  }
}
