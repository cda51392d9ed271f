import { DestroyRef, inject, signal } from '@angular/core';

/** Counts seconds down to 0. It reads the clock, because hidden tabs slow timers, and ends with its creator. */
export class Countdown {
  private readonly left = signal(0);
  private timer?: ReturnType<typeof setTimeout>;

  readonly seconds = this.left.asReadonly();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  /** Starts anew, whatever was running. */
  start(seconds: number, onEnd?: () => void): void {
    this.stop();
    const end = Date.now() + seconds * 1000;
    const tick = () => {
      const ms = Math.max(0, end - Date.now());
      this.left.set(Math.ceil(ms / 1000));
      if (ms) this.timer = setTimeout(tick, ms % 1000 || 1000);
      else onEnd?.();
    };
    tick();
  }

  /** Halts at the current second. */
  stop(): void {
    clearTimeout(this.timer);
  }
}
