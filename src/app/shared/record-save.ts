import { computed, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, isSilent, type ApiResponse, type Data, type Saved } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Wish } from './wish';

/** For a server that doesn't know the save when it comes again. */
const MAYBE_SAVED_TEXT = '可能已经保存，请先核对再重试';

/**
 * Saves one record, which may be new. If the answer to its first save is lost, it may exist all the same: the next save
 * first repeats those very words, which names the record, and makes what was written since a change of it.
 */
export class RecordSave<Draft extends { id?: string }> {
  private readonly wish = new Wish<Data<string>>();
  private readonly unanswered = signal<Draft | undefined>(undefined);
  private readonly id = signal<string | undefined>(undefined);

  /** Whether the record may exist although nobody has said so. */
  readonly isUnanswered = computed(() => !!this.unanswered());
  /** Whether it is known to exist, so that the next save changes it. */
  readonly isStored = computed(() => !!this.id());

  async run(draft: Draft, save: (draft: Saved<Draft>) => Answer<Data<string>>): Promise<ApiResponse<Data<string>>> {
    const id = draft.id || this.id();
    if (id) return firstValueFrom(save({ ...draft, id }));
    const first = this.unanswered() ?? draft;
    const answer = await firstValueFrom(this.wish.post(save, first));
    this.unanswered.set(isSilent(answer) ? first : undefined);
    if (isOk(answer)) this.id.set(answer.data);
    else if (isSilent(answer)) return { ...answer, msg: answer.msg + MAYBE_SAVED_TEXT };
    return JSON.stringify(first) === JSON.stringify(draft) ? answer : this.run(draft, save);
  }
}
