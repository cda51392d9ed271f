import { computed, signal } from '@angular/core';
import type { MemberAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { LatestRead } from '../lists/latest-read';
import { OnlineMarks } from './online-marks';

/** The other party of a signing. */
export interface SigningPartner {
  userId: string;
  name: string;
  avatar: string;
}

/** The user's signings as asker or as answerer, and who of the other parties is online. */
export class Signings {
  private readonly read = new LatestRead();
  private readonly arrived = signal<readonly MemberAnswerer[] | undefined>(undefined);

  readonly marks = new OnlineMarks();
  readonly state = this.read.state;
  readonly failure = this.read.failure;
  readonly hasArrived = computed(() => !!this.arrived());
  readonly rows = computed(() => this.arrived() ?? []);
  /** All but those that were ended. */
  readonly current = computed(() => this.rows().filter(({ state }) => state !== 'DL'));

  constructor(
    private readonly side: 'asker' | 'answerer',
    private readonly list: () => Answer<Data<MemberAnswerer[]>>,
  ) {}

  under(labelCodes: readonly string[]): MemberAnswerer[] {
    return this.current().filter(({ labelCode }) => labelCodes.includes(labelCode));
  }

  partnerOf(signing: MemberAnswerer): SigningPartner {
    return this.side === 'asker'
      ? { userId: signing.answererUserId, name: signing.answererName, avatar: signing.answererAvatar }
      : { userId: signing.userId, name: signing.userName, avatar: signing.userAvatar };
  }

  isOnline(signing: MemberAnswerer): boolean {
    return this.marks.has(this.partnerOf(signing).userId);
  }

  /** What is shown stays until the answer is there. */
  async load(): Promise<void> {
    const answer = await this.read.run(this.list());
    if (!answer) return;
    this.arrived.set(answer.data);
    await this.marks.check(answer.data.map((signing) => this.partnerOf(signing).userId));
  }
}
