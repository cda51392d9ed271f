import { DestroyRef, computed, inject, linkedSignal, signal, untracked, type Signal } from '@angular/core';
import { firstValueFrom, of } from 'rxjs';
import { isOk, type Agreed, type Data } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Utils } from '@/services/utils/utils';

/** The words of Angular's `Resource`, which can take the place of `Reading` once it is stable. */
export type ReadingStatus = 'idle' | 'loading' | 'reloading' | 'resolved' | 'error';

/** What the user is told of something that is read, by `app-load-state`. */
export interface Readable {
  readonly status: Signal<ReadingStatus>;
  /** Holds the server's message. */
  readonly error: Signal<Error | undefined>;
  reload(): unknown;
}

/** What an answer holds: its `data`, or else the whole of it, as for a page of rows. */
export type ValueOf<Payload> = Payload extends Data<infer T> ? NonNullable<T> : Agreed<Payload>;

export interface ReadingOptions<About> {
  /** What is read about, such as an id. Once that says something else, the value is gone, and a late answer too. */
  about?: () => About;
  /** Without a toast for a refusal, where the user did nothing to cause it. */
  isQuiet?: boolean;
  /** Runs once an answer stands in `value`; never for one that failed or was overtaken. */
  onValue?: () => unknown;
}

/**
 * Something read from the server. Only the latest answer counts, a refusal is shown as a toast unless its page has
 * gone, and the former value stays meanwhile. Resolved without a value, there is none.
 */
export class Reading<Payload, About = undefined> implements Readable {
  protected readonly utils = inject(Utils);
  private readonly life = inject(DestroyRef);
  private readonly subject = computed(() => JSON.stringify(this.options.about?.()));
  private readonly phase = linkedSignal<unknown, ReadingStatus>({ source: this.subject, computation: () => 'idle' });
  private readonly refusal = signal<Error | undefined>(undefined);
  private latest = 0;

  readonly value = linkedSignal<unknown, ValueOf<Payload> | undefined>({
    source: this.subject,
    computation: () => undefined,
  });
  readonly status = this.phase.asReadonly();
  readonly error = this.refusal.asReadonly();
  readonly isLoading = computed(() => this.status() === 'loading' || this.status() === 'reloading');

  /** `request` gets what it is about. It may have nothing to ask for, as without an id. */
  constructor(
    private readonly request: (about: About) => Answer<Payload> | '' | undefined,
    private readonly options: ReadingOptions<About> = {},
  ) {}

  /** Answers the new value; nothing after a refusal, or when a later read has overtaken this one. */
  reload(): Promise<ValueOf<Payload> | undefined> {
    return untracked(() => this.read());
  }

  /** Shows at once what the server has just agreed to. An answer on its way may not know of it, and is asked for anew. */
  update(change: (value: ValueOf<Payload> | undefined) => ValueOf<Payload> | undefined): void {
    this.value.update(change);
    if (untracked(this.isLoading)) void this.reload();
  }

  /** Forgets the value, and the answer that is on its way. */
  clear(): void {
    this.latest++;
    this.value.set(undefined);
    this.phase.set('idle');
  }

  private async read(): Promise<ValueOf<Payload> | undefined> {
    const read = ++this.latest;
    const subject = this.subject();
    this.phase.set(this.value() === undefined ? 'loading' : 'reloading');
    const answer = await firstValueFrom(this.request(this.options.about?.() as About) || of(undefined));
    if (read !== this.latest || subject !== this.subject()) return undefined;
    if (answer && !isOk(answer)) {
      this.refusal.set(new Error(answer.msg));
      this.phase.set('error');
      if (!this.options.isQuiet && !this.life.destroyed) this.utils.showToast(answer.msg);
      return undefined;
    }
    this.refusal.set(undefined);
    this.value.set(valueOf(answer));
    this.phase.set('resolved');
    this.options.onValue?.();
    return this.value();
  }
}

const WORST_FIRST: ReadingStatus[] = ['error', 'loading', 'idle', 'reloading', 'resolved'];

/** What a screen can show only together: it stands as the worst of its parts, and those that failed are read again. */
export function allOf(...readings: readonly Readable[]): Readable {
  const failed = () => readings.filter(({ status }) => status() === 'error');
  return {
    status: computed(() => WORST_FIRST.find((worst) => readings.some(({ status }) => status() === worst)) ?? 'idle'),
    error: computed(() => failed().at(0)?.error()),
    reload: () => failed().forEach((reading) => void reading.reload()),
  };
}

/** Stands as one reading does, but its retry also reads what may have failed with it. */
export function withRetry({ status, error }: Readable, reload: () => unknown): Readable {
  return { status, error, reload };
}

function valueOf<Payload>(answer: Agreed<Payload> | undefined): ValueOf<Payload> | undefined {
  if (!answer) return undefined;
  // Where there is no `data`, the server leaves it out.
  const isEmpty = Object.keys(answer).every((name) => name === 'code' || name === 'msg');
  const value = 'data' in answer ? answer.data : isEmpty ? undefined : answer;
  return (value ?? undefined) as ValueOf<Payload> | undefined;
}
