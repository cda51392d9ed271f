import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Data } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import type { LabelInfo, LabelPlace } from '@/records/labels';
import { Utils } from '@/services/utils/utils';
import type { LoadState } from '@/shared/lists/load-state.component';

/** How the server adds and removes one kind of identity. */
export interface Bindings<Identity> {
  add: () => Answer;
  remove: (identity: Identity) => Answer;
}

/** A user's identities of one kind, and the ticks that stand for them on a picker's labels. */
export class HeldLabels<Identity extends LabelPlace> {
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);

  /** The labels whose tap the server has not answered yet, each with the tick it shows meanwhile. */
  private readonly tapped = signal<Record<string, boolean>>({});
  private lastAsked = 0;
  private lastShown = 0;

  readonly rows = signal<Identity[]>([]);
  readonly state = signal<LoadState>('loading');
  readonly failure = signal('');

  /** The codes of the ticked labels. */
  readonly checked = computed(() => {
    const ticks = { ...Object.fromEntries(this.rows().map(({ labelCode }) => [labelCode, true])), ...this.tapped() };
    return new Set(Object.keys(ticks).filter((labelCode) => ticks[labelCode]));
  });

  constructor(private readonly my: () => Answer<Data<Identity[]>>) {}

  /** Answers whether the identities arrived. */
  async load(): Promise<boolean> {
    const request = ++this.lastAsked;
    if (this.state() === 'failed') this.state.set('loading');
    const answer = await firstValueFrom(this.my());
    if (!isOk(answer)) {
      this.utils.showToast(answer.msg);
      this.failure.set(answer.msg);
      this.state.update((state) => (state === 'loaded' ? state : 'failed'));
    } else if (request > this.lastShown) {
      this.lastShown = request;
      this.rows.set(answer.data);
      this.state.set('loaded');
    }
    return isOk(answer);
  }

  /** Turns a label's tick over at once, and back if the server refuses. Until then the label takes no further tap. */
  async toggle(label: LabelInfo, { add, remove }: Bindings<Identity>): Promise<void> {
    const labelCode = String(label.id);
    if (labelCode in this.tapped()) return;
    const held = this.rows().findLast((identity) => identity.labelCode === labelCode);
    this.tapped.update((tapped) => ({ ...tapped, [labelCode]: !held }));
    this.globalData.isFlash = true;
    const answer = await firstValueFrom(held ? remove(held) : add());
    if (isOk(answer)) {
      // Once more, for a page that has reloaded before the server was done.
      this.globalData.isFlash = true;
      await this.load();
    } else {
      this.utils.showToast(answer.msg);
    }
    this.tapped.update(({ [labelCode]: _, ...others }) => others);
  }
}
