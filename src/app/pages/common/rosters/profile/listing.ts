/*
 * Asks for both lists whether the person is on them, and turns the two answers into buttons. The
 * answers live in `isOn`, which `actions` reads and `change` corrects after a successful request,
 * so the buttons follow without another check. Whoever owns the listing starts the requests by
 * reloading `checks`.
 */
import { computed, inject } from '@angular/core';
import { map } from 'rxjs';
import { isOk } from '@/records/api-response';
import { RostersService } from '@/services/api/rosters.service';
import { GlobalData } from '@/services/core/global-data';
import { Confirm } from '@/shared/confirm';
import { Reading } from '@/shared/reading';
import { CHANGE_OF_LIST, ROSTERS, type RosterKind } from '../roster-kinds';
import type { ProfileAction } from './profile-action';

const KINDS: RosterKind[] = ['white', 'black'];

/** Whether a person is on the viewer's white or black list, and the buttons that change it. */
export class Listing {
  private readonly globalData = inject(GlobalData);
  private readonly rosters = inject(RostersService);
  private readonly confirm = new Confirm();
  private readonly isOn = { white: this.check('white'), black: this.check('black') };

  readonly checks = Object.values(this.isOn);
  /** A person goes on one list at a time, so nothing is offered before both checks are in. */
  readonly actions = computed((): ProfileAction[] => {
    // `undefined` means that no answer is known, `false` that the person isn't on the list; only
    // the first holds the buttons back.
    if (this.checks.some(({ value }) => value() === undefined)) return [];
    const listed = KINDS.filter((kind) => this.isOn[kind].value());
    return listed.length
      ? listed.map((kind) => ({ text: `- ${ROSTERS[kind].word}`, run: () => this.change(kind, 'delete') }))
      : KINDS.map((kind) => ({ text: `+ ${ROSTERS[kind].word}`, run: () => this.change(kind, 'add') }));
  });

  constructor(private readonly partnerId: () => string) {}

  private check(kind: RosterKind) {
    // Reduces the entries found to a yes or no: `[{}]` becomes true, `[]` false. A refusal passes
    // unchanged.
    const ask = (partnerId: string) =>
      this.rosters[ROSTERS[kind].check]({ partnerId, prefixItem: null }).pipe(
        map((answer) => (isOk(answer) ? { ...answer, data: answer.data.length > 0 } : answer)),
      );
    // An empty id sends no request. The arrow puts off reading `partnerId`, because this runs from
    // a field initializer, when the constructor's parameter may not be assigned yet.
    return new Reading((partnerId) => partnerId && ask(partnerId), { about: () => this.partnerId() });
  }

  private async change(kind: RosterKind, how: 'add' | 'delete'): Promise<void> {
    const request = this.rosters[ROSTERS[kind][how]]({ partnerId: this.partnerId(), prefixItem: null });
    if (!(await this.confirm.run(request, CHANGE_OF_LIST))) return;
    this.isOn[kind].update(() => how === 'add');
    this.globalData.isFlash = true;
  }
}
