import { firstValueFrom } from 'rxjs';
import { getUuid } from '@/basics/texts';
import { isOk, isSilent, type ApiResponse, type Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';

type Save<Draft> = (draft: Draft & { requestId?: string }) => Answer<Data<string>>;

/**
 * Saves one record, which may be new. If the answer to its first save is lost, it may exist all the same: the next save
 * first repeats those very words, which names the record, and makes what was written since a change of it.
 */
export class RecordSave<Draft extends { id?: string }> {
  private lost?: { draft: Draft; requestId: string };
  private id?: string;

  async run(draft: Draft, save: Save<Draft>): Promise<ApiResponse<Data<string>>> {
    const id = draft.id || this.id;
    if (id) return firstValueFrom(save({ ...draft, id }));
    const { lost } = this;
    const first = lost ?? { draft, requestId: getUuid(20) };
    const answer = await firstValueFrom(save({ ...first.draft, requestId: first.requestId }));
    const isLost = isSilent(answer);
    this.lost = isLost ? first : undefined;
    if (isOk(answer)) this.id = answer.data;
    const isCurrent = !lost || JSON.stringify(lost.draft) === JSON.stringify(draft);
    return isLost || isCurrent ? answer : this.run(draft, save);
  }
}
