import { inject, linkedSignal, signal, untracked, type Signal } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { Maybe } from '@/basics/values';
import { isOk, type Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';
import type { LoadState } from '@/shared/load-state.component';
import { whileShown } from '@/shared/while-shown';

/** The record that a page shows under an id. It stays on screen during a reload, but never under another id. */
export class ShownRecord<T> {
  private readonly utils = inject(Utils);
  private readonly phase = signal<LoadState>('idle');
  private readonly refusal = signal('');
  private loading?: Subscription;

  /** Undefined until the server has answered, null when it has none. */
  readonly value = linkedSignal<string, Maybe<T>>({ source: () => this.id(), computation: () => undefined });
  readonly state = this.phase.asReadonly();
  readonly failure = this.refusal.asReadonly();

  /** It is loaded whenever the page comes on screen or the id changes, unless `request` has none for that id. */
  constructor(
    private readonly id: Signal<string>,
    private readonly request: (id: string) => Answer<Data<Maybe<T>>> | undefined,
  ) {
    whileShown(() => {
      id();
      untracked(() => this.load());
      return () => this.loading?.unsubscribe();
    });
  }

  load(): void {
    this.loading?.unsubscribe();
    const request = this.request(this.id());
    this.phase.set(request ? 'loading' : 'loaded');
    this.loading = request?.subscribe((answer) => {
      if (isOk(answer)) {
        this.value.set(answer.data ?? null);
        return this.phase.set('loaded');
      }
      this.utils.showToast(answer.msg);
      this.refusal.set(answer.msg);
      this.phase.set('failed');
    });
  }
}
