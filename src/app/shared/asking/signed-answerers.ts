import { computed, inject, linkedSignal } from '@angular/core';
import type { MemberAnswerer } from '@/records/answerer';
import { AnswererService } from '@/services/api/answerer.service';
import { Signings } from '../user/signings';

/** The answerers whom the asker has signed on a label, and those of them who were picked for the question. */
export class SignedAnswerers {
  private readonly signings = new Signings('asker', inject(AnswererService).listAnswerers);
  private readonly picks = linkedSignal<string, { selected: string[]; active?: string }>({
    source: () => this.labelCode(),
    computation: () => ({ selected: [] }),
  });

  readonly hasArrived = computed(() => !!this.signings.value());
  readonly answererShowList = computed(() =>
    this.signings.under([this.labelCode()]).map((signing) => ({
      ...signing,
      online: this.signings.isOnline(signing),
      selected: this.picks().selected.includes(signing.id),
      active: this.picks().active === signing.id,
    })),
  );
  readonly currentAnswerer = computed(() => this.answererShowList().find(({ active }) => active));
  /** Naming somebody who is offline would keep the question from everybody else for nothing. */
  readonly offerTo = computed(() =>
    this.answererShowList()
      .filter(({ online, selected }) => online && selected)
      .map(({ answererUserId }) => answererUserId),
  );

  constructor(private readonly labelCode: () => string) {}

  load(): void {
    void this.signings.reload();
  }

  clearPicks(): void {
    this.picks.set({ selected: [] });
  }

  /** Several may be selected; the one last tapped is the active one. */
  selectAnswerer({ id }: Pick<MemberAnswerer, 'id'>): void {
    this.picks.update(({ selected, active }) => ({
      selected: selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id],
      active: active === id ? undefined : id,
    }));
  }
}
