/** Counts a lesson's seconds from 1, and apart from them its pauses. It reads the time: hidden tabs slow timers. */
export class Stopwatch {
  private readonly spentMs = { running: 0, paused: 0, stopped: 0 };
  private state: keyof Stopwatch['spentMs'] = 'stopped';
  private since = Date.now();
  private timer?: ReturnType<typeof setTimeout>;

  /** `onTick` gets every new count, or after a jump only the last. */
  constructor(private readonly onTick: (seconds: number) => void) {}

  get isStopped(): boolean {
    return this.state === 'stopped';
  }

  /** How long it has run. */
  get seconds(): number {
    this.change(this.state);
    return this.spentMs.running / 1000;
  }

  get pauseSeconds(): number {
    this.change(this.state);
    return Math.round(this.spentMs.paused / 1000);
  }

  /** Starts anew, whatever was counted. Who comes late takes over what the lesson has run and paused so far. */
  start(seconds = 0, pauseSeconds = 0): void {
    this.stop();
    this.spentMs.running = seconds * 1000;
    this.spentMs.paused = pauseSeconds * 1000;
    this.run();
  }

  run(): void {
    this.change('running');
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.tick(), 1000 - (this.spentMs.running % 1000));
  }

  pause(): void {
    clearTimeout(this.timer);
    if (!this.isStopped) this.change('paused');
  }

  stop(): void {
    clearTimeout(this.timer);
    this.change('stopped');
  }

  private tick(): void {
    this.run();
    this.onTick(1 + Math.floor(this.spentMs.running / 1000));
  }

  private change(state: Stopwatch['state']): void {
    const now = Date.now();
    // The device's time may have been set back.
    this.spentMs[this.state] += Math.max(now - this.since, 0);
    this.since = now;
    this.state = state;
  }
}
