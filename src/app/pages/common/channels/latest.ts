import { inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import type { LoadState } from '@/shared/load-state.component';

/** The answer to the latest of a page's requests for one thing. A refusal is toasted and leaves the former answer. */
export class Latest<Payload> {
  private readonly utils = inject(Utils);
  private turn = 0;

  readonly answer = signal<Payload | undefined>(undefined);
  readonly state = signal<LoadState>('idle');
  readonly failure = signal('');

  /** Answers nothing after a refusal, or when another request has overtaken this one. */
  async load(request: Answer<Payload>): Promise<Payload | undefined> {
    const turn = ++this.turn;
    this.state.set('loading');
    const answer = await firstValueFrom(request);
    if (turn !== this.turn) return undefined;
    this.state.set(isOk(answer) ? 'loaded' : 'failed');
    if (isOk(answer)) {
      this.answer.set(answer);
      return answer;
    }
    this.failure.set(answer.msg);
    return void this.utils.showToast(answer.msg);
  }

  clear(): void {
    this.turn++;
    this.answer.set(undefined);
    this.state.set('idle');
  }
}
