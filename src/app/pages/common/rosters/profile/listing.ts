import { computed, inject, signal } from '@angular/core';
import type { Partner } from '@/records/rosters';
import { RostersService } from '@/services/api/rosters.service';
import { Confirm } from '@/shared/confirm';
import { CHANGE_OF_LIST, ROSTERS, type RosterKind } from '../roster-kinds';
import type { ProfileAction } from './profile-action';
import type { Reads } from './reads';

const KINDS: RosterKind[] = ['white', 'black'];

/** Whether a person is on the viewer's white or black list, and the buttons that change it. */
export class Listing {
  private readonly rosters = inject(RostersService);
  private readonly confirm = new Confirm();
  private readonly partner: Partner;
  /** A list is missing until its check has been answered. */
  private readonly isOn = signal<Partial<Record<RosterKind, boolean>>>({});

  /** A person goes on one list at a time, so nothing is offered before both checks are in. */
  readonly actions = computed((): ProfileAction[] => {
    const isOn = this.isOn();
    if (!KINDS.every((kind) => kind in isOn)) return [];
    const listed = KINDS.filter((kind) => isOn[kind]);
    return listed.length
      ? listed.map((kind) => ({ text: `- ${ROSTERS[kind].word}`, run: () => this.change(kind, 'delete') }))
      : KINDS.map((kind) => ({ text: `+ ${ROSTERS[kind].word}`, run: () => this.change(kind, 'add') }));
  });

  constructor(partnerId: string) {
    this.partner = { partnerId, prefixItem: null };
  }

  check(reads: Reads): void {
    for (const kind of KINDS) {
      reads.start(
        this.rosters[ROSTERS[kind].check](this.partner),
        ({ data }) => this.note(kind, !!data?.length),
        () => this.note(kind, !!this.isOn()[kind]),
      );
    }
  }

  private async change(kind: RosterKind, how: 'add' | 'delete'): Promise<void> {
    const request = this.rosters[ROSTERS[kind][how]](this.partner);
    if (await this.confirm.run(request, CHANGE_OF_LIST)) this.note(kind, how === 'add');
  }

  private note(kind: RosterKind, isListed: boolean): void {
    this.isOn.update((isOn) => ({ ...isOn, [kind]: isListed }));
  }
}
