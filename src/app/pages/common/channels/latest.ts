import { signal } from '@angular/core';
import type { Answer } from '@/services/core/http.service';
import { LatestRead } from '@/shared/lists/latest-read';

/** A `LatestRead` that keeps its answer. A refusal leaves the former one. */
export class Latest<Payload> {
  private readonly read = new LatestRead();

  readonly answer = signal<Payload | undefined>(undefined);
  readonly state = this.read.state;
  readonly failure = this.read.failure;

  /** Answers nothing after a refusal, or when another request has overtaken this one. */
  async load(request: Answer<Payload>): Promise<Payload | undefined> {
    const answer = await this.read.run(request);
    if (answer) this.answer.set(answer);
    return answer;
  }

  clear(): void {
    this.read.forget();
    this.answer.set(undefined);
  }
}
