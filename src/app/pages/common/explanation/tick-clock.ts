import { signal } from '@angular/core';
import { TICK_MS } from '@/records/board/recording';

/** Counts the ticks of a recording or a replay. It reads the time without its pauses, because hidden tabs slow timers. */
export class TickClock {
  private readonly shownTick = signal(0);
  private timer?: ReturnType<typeof setTimeout>;
  private countedMs = 0;
  private runsSince?: number;

  /** For the screen: in a hidden tab it may lag behind `now()`. */
  readonly tick = this.shownTick.asReadonly();

  /** `onTick` may miss ticks, but never gets one too early. `time` is in milliseconds. */
  constructor(
    private readonly onTick?: (tick: number) => void,
    private readonly time = () => performance.now(),
  ) {}

  milliseconds(): number {
    return this.countedMs + (this.runsSince === undefined ? 0 : this.time() - this.runsSince);
  }

  now(): number {
    return Math.floor(this.milliseconds() / TICK_MS);
  }

  /** Stands still at the beginning of this tick. */
  set(tick: number): void {
    this.pause();
    this.countedMs = tick * TICK_MS;
    this.shownTick.set(tick);
  }

  run(): void {
    this.runsSince ??= this.time();
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.beat(), Math.ceil(TICK_MS - (this.milliseconds() % TICK_MS)));
  }

  pause(): void {
    clearTimeout(this.timer);
    this.countedMs = this.milliseconds();
    this.runsSince = undefined;
    this.shownTick.set(this.now());
  }

  private beat(): void {
    this.run();
    this.shownTick.set(this.now());
    this.onTick?.(this.tick());
  }
}
