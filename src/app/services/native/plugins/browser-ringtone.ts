import { environment } from '@env/environment';

/** Rings where no native shell does. A browser that forbids sound stays silent. */
export class BrowserRingtone {
  private audio?: HTMLAudioElement;

  start(): void {
    this.audio ??= Object.assign(new Audio(environment.ringtoneUrl), { loop: true });
    this.audio.play().catch(() => undefined);
  }

  stop(): void {
    this.audio?.pause();
    this.audio = undefined;
  }
}
