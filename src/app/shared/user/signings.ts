import { computed } from '@angular/core';
import type { MemberAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Reading } from '../reading';
import { OnlineMarks } from './online-marks';

/** The other party of a signing. */
export interface SigningPartner {
  userId: string;
  name: string;
  avatar: string;
}

/** The user's signings as asker or as answerer, and who of the other parties is online. */
export class Signings extends Reading<Data<MemberAnswerer[]>> {
  readonly marks = new OnlineMarks();
  readonly rows = computed(() => this.value() ?? []);
  /** All but those that were ended. */
  readonly current = computed(() => this.rows().filter(({ state }) => state !== 'DL'));

  constructor(
    private readonly side: 'asker' | 'answerer',
    list: () => Answer<Data<MemberAnswerer[]>>,
  ) {
    super(list);
  }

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

  override async reload(): Promise<MemberAnswerer[] | undefined> {
    const signings = await super.reload();
    if (signings) await this.marks.check(signings.map((signing) => this.partnerOf(signing).userId));
    return signings;
  }
}
