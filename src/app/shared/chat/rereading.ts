import { firstValueFrom } from 'rxjs';
import { isOk, type ApiResponse } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';

/** Reads one thing again and again, and drops the answers that a newer one has overtaken. */
export class Rereading {
  private asked = 0;
  private taken = 0;

  async read<T>(request: Answer<T>): Promise<ApiResponse<T> | undefined> {
    const turn = ++this.asked;
    const answer = await firstValueFrom(request);
    if (turn <= this.taken) return undefined;
    if (isOk(answer)) this.taken = turn;
    return answer;
  }

  /** Drops the answers that are on their way, because the thing has just changed. */
  outdate(): void {
    this.taken = this.asked;
  }
}
