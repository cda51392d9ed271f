import { environment } from '@env/environment';

/** Rings where no native shell does. A browser that forbids sound stays silent. */
export class BrowserRingtone {
  /** One for good, because Safari plays without a tap only what a tap has loaded before. */
  private readonly audio = Object.assign(new Audio(), { loop: true });

  /** Call it in a tap. That makes no sound, and before the first ring there is nothing to fetch. */
  prepare(): void {
    if (this.audio.paused) this.audio.load();
  }

  start(): void {
    this.audio.src ||= environment.ringtoneUrl;
    // After a file that didn't arrive it would stay silent for good.
    if (this.audio.error) this.audio.load();
    this.audio.play().catch(() => undefined);
  }

  stop(): void {
    this.audio.pause();
    this.audio.currentTime = 0;
  }
}
