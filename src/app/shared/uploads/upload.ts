import { computed, signal } from '@angular/core';
import { Subscription, type Observable } from 'rxjs';
import { TOO_LARGE, type UploadEvent } from '@/services/media/upload';

export interface UploadPlan {
  /** An address under which this device shows the file already. */
  preview?: string;
  /** What stands in place of a preview. */
  name?: string;
  /** The address of a note that was spoken to it, and the note's length. */
  voice?: string;
  voiceSeconds?: number;
  /** One try to store the file. Whoever stops listening calls it off. */
  send: () => Observable<UploadEvent>;
  /** Gets the key of the stored file. If it comes to `false`, the file stays where it is for another try. */
  take: (key: string) => unknown;
}

/** A file on its way into the storage, and what becomes of it there. It is kept until then, so that any try can be repeated. */
export class Upload {
  private readonly share = signal<number | undefined>(undefined);
  private readonly key = signal<string | undefined>(undefined);
  private sending = Subscription.EMPTY;
  private endTry: (isFine: boolean) => void = () => undefined;

  /** From 0 to 100, while a try is under way. */
  readonly percent = computed(() => {
    const share = this.share();
    return share === undefined ? undefined : Math.floor(share);
  });
  /** The last try has failed because the storage has no room for the file. */
  readonly isTooLarge = signal(false);
  readonly isStored = computed(() => this.key() !== undefined);
  /** What takes a stored file can't be stopped. */
  readonly mayStop = computed(() => !this.isStored() || this.share() === undefined);
  /** Settles with the latest try. False if it has failed. */
  outcome = Promise.resolve(false);

  /** `onDone` runs once the file has been taken. */
  constructor(
    readonly plan: UploadPlan,
    private readonly onDone: () => void,
  ) {}

  /** Begins a try, unless one is under way. */
  send(): void {
    if (this.share() !== undefined) return;
    this.share.set(0);
    this.outcome = new Promise((resolve) => (this.endTry = resolve));
    const key = this.key();
    if (key !== undefined) return void this.deliver(key);
    this.sending = this.plan.send().subscribe((event) => {
      if (event.code === 'ING') this.share.set(event.result.total.percent);
      else if (event.code === 'OK') void this.deliver(event.result.key);
      else this.fail(event.result.code);
    });
  }

  /** Calls it off. */
  stop(): void {
    this.sending.unsubscribe();
    this.endTry(true);
  }

  private async deliver(key: string): Promise<void> {
    this.key.set(key);
    this.share.set(100);
    if ((await this.plan.take(key)) === false) return this.fail();
    this.onDone();
    this.endTry(true);
  }

  private fail(code?: number): void {
    this.isTooLarge.set(code === TOO_LARGE);
    this.share.set(undefined);
    this.endTry(false);
  }
}
