import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import type { LabelInfo, LabelPlace } from '@/records/labels';
import { Reading } from '@/shared/reading';

/** How the server adds and removes one kind of identity. */
export interface Bindings<Identity> {
  add: () => Answer;
  remove: (identity: Identity) => Answer;
}

/** A user's identities of one kind, and the ticks that stand for them on a picker's labels. */
export class HeldLabels<Identity extends LabelPlace> extends Reading<Data<Identity[]>> {
  private readonly globalData = inject(GlobalData);

  /** The tick that a tapped label shows until the identities have come that agree with it. */
  private readonly tapped = signal<Record<string, boolean>>({});
  /** The tapped labels whose change the server has made. */
  private readonly agreed = new Set<string>();

  readonly rows = computed((): readonly Identity[] => this.value() ?? []);

  /** The codes of the ticked labels. */
  readonly checked = computed(() => {
    const ticks = { ...Object.fromEntries(this.rows().map(({ labelCode }) => [labelCode, true])), ...this.tapped() };
    return new Set(Object.keys(ticks).filter((labelCode) => ticks[labelCode]));
  });

  override async reload() {
    const identities = await super.reload();
    // What a later read has overtaken says nothing of a label that was tapped since.
    if (!this.isLoading()) this.settle(this.agreed);
    return identities;
  }

  /** Turns a label's tick over at once, and back if the server refuses. Until then the label takes no further tap. */
  async toggle(label: LabelInfo, { add, remove }: Bindings<Identity>): Promise<void> {
    const labelCode = label.id;
    if (labelCode in this.tapped()) return;
    const held = this.rows().findLast((identity) => identity.labelCode === labelCode);
    this.tapped.update((tapped) => ({ ...tapped, [labelCode]: !held }));
    this.globalData.isFlash = true;
    const answer = await firstValueFrom(held ? remove(held) : add());
    if (!isOk(answer)) {
      this.settle(new Set([labelCode]));
      return this.utils.showToast(answer.msg);
    }
    // Once more, for a page that has reloaded before the server was done.
    this.globalData.isFlash = true;
    this.agreed.add(labelCode);
    await this.reload();
  }

  private settle(labelCodes: Set<string>): void {
    const isOpen = ([labelCode]: [string, boolean]) => !labelCodes.has(labelCode);
    this.tapped.update((tapped) => Object.fromEntries(Object.entries(tapped).filter(isOpen)));
    labelCodes.clear();
  }
}
