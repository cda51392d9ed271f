import { computed, inject, linkedSignal, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { MemberAnswerer } from '@/records/answerer';
import { isOk } from '@/records/api-response';
import { AnswererService } from '@/services/api/answerer.service';
import { Utils } from '@/services/utils/utils';
import { OnlineMarks } from '@/shared/user/online-marks';

/** The answerers whom the asker has signed on a label, and those of them who were picked for the question. */
export class SignedAnswerers {
  private readonly answerers = inject(AnswererService);
  private readonly utils = inject(Utils);
  private readonly marks = new OnlineMarks();
  private readonly answererList = signal<MemberAnswerer[] | undefined>(undefined);
  private readonly picks = linkedSignal<string, { selected: string[]; active?: string }>({
    source: () => this.labelCode(),
    computation: () => ({ selected: [] }),
  });

  readonly hasArrived = computed(() => !!this.answererList());
  readonly answererShowList = computed(() =>
    (this.answererList() ?? [])
      .filter(({ labelCode, state }) => labelCode === this.labelCode() && state !== 'DL')
      .map((signing) => ({
        ...signing,
        online: this.marks.has(signing.answererUserId),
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

  async load(): Promise<void> {
    const answer = await firstValueFrom(this.answerers.listAnswerers());
    if (!isOk(answer)) return this.utils.showToast(answer.msg);
    this.answererList.set(answer.data);
    await this.marks.check(answer.data.map(({ answererUserId }) => answererUserId));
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
