import { inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk, type Agreed } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import type { LoadState } from './load-state.component';

/** A read that may be asked for again before it is answered, and how the latest one stands, for `app-load-state`. */
export class LatestRead {
  private readonly utils = inject(Utils);
  private readonly phase = signal<LoadState>('idle');
  private readonly refusal = signal('');
  private latest = 0;

  readonly state = this.phase.asReadonly();
  /** The server's message while the state is "failed". */
  readonly failure = this.refusal.asReadonly();

  /** Answers nothing after a refusal, which it shows as a toast, and when a later read has overtaken it. */
  async run<T>(request: Answer<T>): Promise<Agreed<T> | undefined> {
    const read = ++this.latest;
    this.phase.set('loading');
    const answer = await firstValueFrom(request);
    if (read !== this.latest) return undefined;
    this.phase.set(isOk(answer) ? 'loaded' : 'failed');
    if (isOk(answer)) return answer;
    this.refusal.set(answer.msg);
    this.utils.showToast(answer.msg);
    return undefined;
  }

  /** Drops the answer that is on its way, as if nothing had been asked. */
  forget(): void {
    this.latest++;
    this.phase.set('idle');
  }
}
