import { computed, inject, signal } from '@angular/core';
import type { CallMarks, MemberAnswerer } from '@/records/answerer';
import { parsePartner } from '@/records/dravelon';
import { AnswererService } from '@/services/api/answerer.service';
import { DravelonService } from '@/services/api/dravelon.service';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { UserService } from '@/services/login/user.service';
import { Reading } from '@/shared/reading';
import { Signings, type SigningPartner } from '@/shared/user/signings';
import type { Side } from './question-list';

/** The label under which people are shown; without a name where calls don't need it. */
interface ShownLabel {
  codes: () => readonly string[];
  name?: () => string | undefined;
}

/** Somebody whom the user can reach directly. */
export interface Person extends SigningPartner {
  /** Tells the entries apart, as one user may have several. */
  key: string;
  signing?: MemberAnswerer;
  marks?: CallMarks;
}

const BINDINGS = { pageNum: 1, total: 0, kinds: 'P' } as const;

function entry(key: string, userId: string, name: string, avatar: string, marks?: CallMarks): Person {
  return { key, userId, name, avatar, marks };
}

/** Whether the person's signing waits for its reply or was refused. */
export function isUnsigned({ signing }: Person): boolean {
  return signing?.state === 'RE' || signing?.state === 'NO';
}

/** The people beside a question list: who they are, who is online, who is chosen, and how they are called. */
export class People {
  private readonly dravelon = inject(DravelonService);
  private readonly globalData = inject(GlobalData);
  private readonly links = inject(PageLinks);
  private readonly users = inject(UserService);

  private readonly bindings = new Reading(() =>
    this.side === 'asker'
      ? this.users.myBinding({ ...BINDINGS, pageSize: 20 })
      : this.users.withMeBinding({ ...BINDINGS, pageSize: 100 }),
  );
  /** Only a pupil is paired. */
  private readonly contracts = new Reading(() => (this.side === 'asker' ? this.dravelon.my() : undefined));
  private readonly signings: Signings;
  private readonly choice = signal<{ key: string; wasOnline: boolean } | undefined>(undefined);

  /** Bound accounts and pairing partners, who belong to no label. */
  readonly companions = computed((): Person[] => [
    ...(this.bindings.value()?.rows ?? []).map((row) =>
      this.side === 'asker'
        ? entry(`binding${row.id}`, row.partnerId, row.partnerName, row.partnerAvatar)
        : entry(`binding${row.id}`, row.userId, row.userName, row.userAvatar, row),
    ),
    ...(this.contracts.value() ?? []).flatMap((contract) => {
      if (contract.state === '0') return [];
      const { partnerId, partnerName, partnerAvatar } = parsePartner(this.globalData.getUserProfile().userId, contract);
      return partnerId ? entry(`dravelon${contract.id}`, partnerId, partnerName, partnerAvatar) : [];
    }),
  ]);
  /** The signings on the chosen label; while there is none, each person once. */
  readonly signed = computed(() => {
    const codes = this.label.codes();
    const people = (codes.length ? this.signings.under(codes) : this.signings.current()).map((signing): Person => ({
      ...this.signings.partnerOf(signing),
      key: `signing${signing.id}`,
      signing,
      marks: signing,
    }));
    return codes.length ? people : people.filter((one) => one === people.find(({ userId }) => userId === one.userId));
  });
  readonly all = computed(() => [...this.companions(), ...this.signed()]);
  readonly chosen = computed(() => this.all().find(({ key }) => key === this.choice()?.key));
  /** Whether the chosen person was online when chosen. */
  readonly offersCall = computed(() => !!this.chosen() && !!this.choice()?.wasOnline);

  constructor(
    private readonly side: Side,
    private readonly label: ShownLabel,
  ) {
    const { listAnswerers, listAskers } = inject(AnswererService);
    this.signings = new Signings(side, side === 'asker' ? listAnswerers : () => listAskers({ remark: 'answerer' }));
  }

  /** No list waits for another, so one that fails leaves the others their people and online marks. */
  async load(): Promise<void> {
    const companions = [this.bindings, this.contracts].map(async (read) => {
      if (await read.reload()) await this.signings.marks.check(this.companions().map(({ userId }) => userId));
    });
    await Promise.all([this.signings.reload(), ...companions]);
  }

  isOnline({ userId }: Person): boolean {
    return this.signings.marks.has(userId);
  }

  checkOnline(): Promise<void> {
    return this.signings.marks.check([
      ...this.signings.rows().map((signing) => this.signings.partnerOf(signing).userId),
      ...this.companions().map(({ userId }) => userId),
    ]);
  }

  choose(person: Person | undefined): void {
    this.choice.set(person && { key: person.key, wasOnline: this.isOnline(person) });
  }

  /** The signing with this user on this label, if there is one. */
  signingWith(userId: string, labelCode: string): MemberAnswerer | undefined {
    return this.signings.under([labelCode]).find((signing) => this.signings.partnerOf(signing).userId === userId);
  }

  /** Rings the chosen person. Answers false, and rings nobody, unless they are online. */
  call(): boolean {
    const person = this.chosen();
    if (!person || !this.isOnline(person)) return false;
    const { userId, name: userName, avatar, signing } = person;
    const labelCode = this.side === 'asker' ? (signing?.labelCode ?? '') : this.markedCodes(person);
    const callee = { type: 'call', userId, userName, avatar, labelCode, kinds: signing ? 'help' : 'common' } as const;
    void this.links.modal('call', callee, 'fullscreen-modal');
    return true;
  }

  /** A call is about the shown label where the server has marked its row so. */
  private markedCodes({ marks }: Person): string | undefined {
    return marks?.queue || marks?.[`L${this.label.name?.()}`] ? this.label.codes().join() : undefined;
  }

  /** An answerer's profile is opened with the identity to sign, an asker's with the signing to answer. */
  openProfile(person: Person): Promise<void> {
    const { userId, signing } = person;
    return this.side === 'asker'
      ? this.links.open('teaProfile', { userId, answererId: signing?.answererId })
      : this.links.open('stuProfile', { userId, answererId: signing?.id });
  }
}
