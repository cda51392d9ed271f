import { linkedSignal, untracked, type Signal } from '@angular/core';
import { of } from 'rxjs';
import type { Maybe } from '@/basics/values';
import type { Agreed, Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { whileShown } from '../screen/while-shown';
import { LatestRead } from './latest-read';

const NOTHING: Agreed<Data<null>> = { code: 200, data: null };

/** The record that a page shows under an id. It stays on screen during a reload, but never under another id. */
export class ShownRecord<T, Id = string> {
  private readonly read = new LatestRead();

  /** Undefined until the server has answered, null when it has none. */
  readonly value = linkedSignal<Id, Maybe<T>>({ source: () => this.id(), computation: () => undefined });
  readonly state = this.read.state;
  readonly failure = this.read.failure;

  /** It is loaded whenever the page comes on screen or the id changes, unless `request` has none for that id. */
  constructor(
    private readonly id: Signal<Id>,
    private readonly request: (id: Id) => Answer<Data<Maybe<T>>> | undefined,
  ) {
    whileShown(() => {
      id();
      untracked(() => void this.load());
    });
  }

  async load(): Promise<void> {
    const id = this.id();
    const answer = await this.read.run<Data<Maybe<T>>>(this.request(id) ?? of(NOTHING));
    if (answer && id === this.id()) this.value.set(answer.data ?? null);
  }
}
