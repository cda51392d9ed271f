import { environment } from '@env/environment';

/** Rings where no native shell does. A browser that forbids sound stays silent. */
export class BrowserRingtone {
  private readonly audio = Object.assign(new Audio(), { preload: 'none', src: environment.ringtoneUrl, loop: true });

  constructor() {
    // Safari on iPhone and iPad plays without a tap only what a tap has loaded once.
    document.addEventListener('click', () => this.audio.paused && this.audio.load(), { once: true, capture: true });
  }

  start(): void {
    this.audio.play().catch(() => undefined);
  }

  stop(): void {
    this.audio.pause();
    this.audio.currentTime = 0;
  }
}
