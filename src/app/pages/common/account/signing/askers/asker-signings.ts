import { computed, inject, signal } from '@angular/core';
import { AnswererService } from '@/services/api/answerer.service';
import { Signings } from '@/shared/user/signings';

/** An answerer's signings in two tabs: the signed askers, and those who ask to be. */
export class AskerSignings extends Signings {
  readonly shownState = signal<'OK' | 'RE'>('OK');

  readonly shownRows = computed(() => this.rows().filter(({ state }) => state === this.shownState()));
  readonly tabs = computed(() => {
    const requests = this.rows().filter(({ state }) => state === 'RE').length;
    return { OK: '已签', RE: requests ? `待签(${requests})` : '待签' };
  });

  constructor() {
    super('answerer', inject(AnswererService).listAskers);
  }
}
