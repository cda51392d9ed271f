import { signal } from '@angular/core';

/** Lets a button act once: taps are ignored while the work of an earlier one runs. */
export class OneAtATime {
  private readonly running = signal(false);

  readonly busy = this.running.asReadonly();

  async run<T>(work: () => Promise<T>): Promise<T | undefined> {
    if (this.running()) return undefined;
    this.running.set(true);
    try {
      return await work();
    } finally {
      this.running.set(false);
    }
  }
}
