import { reload } from '@/services/core/broken-media';

/** Plays one sound at a time. Without a sound every operation does nothing. */
export class SoundPlayer {
  private audio?: HTMLAudioElement;
  /** One that begins without knowing its length, such as a voice from Firefox: other browsers silence it for a seek. */
  private unseekable?: HTMLAudioElement;

  /**
   * `refused`: the browser sounds only from a tap, as Safari does on iPhone and iPad. `awaited` tells whether the sound has
   * yet to arrive, as it may again and again over a slow line.
   */
  play(url: string, refused?: () => void, awaited?: (isAwaited: boolean) => void): void {
    this.stop();
    const audio = (this.audio = new Audio(url));
    const tell = (isAwaited: boolean) => () => audio === this.audio && awaited?.(isAwaited);
    audio.onwaiting = tell(true);
    audio.onplaying = audio.onended = audio.onerror = tell(false);
    audio.onloadedmetadata = () => {
      if (audio.duration === Infinity) this.unseekable = audio;
    };
    this.resume(refused);
  }

  pause(): void {
    this.audio?.pause();
  }

  /** A sound that has ended stays silent: the browser would begin it again. */
  resume(refused?: () => void): void {
    const { audio } = this;
    if (audio?.ended) return;
    if (audio?.error) reload(audio);
    audio?.play().catch((error: Error) => {
      if (error.name === 'NotAllowedError' && audio === this.audio) refused?.();
      if (error.name !== 'AbortError') console.warn('A sound could not be played.', error);
    });
  }

  /** Firefox knows a voice from elsewhere only as far as it has read it, and would end it for a seek beyond that. */
  seekTo(ms: number): void {
    const { audio } = this;
    const seconds = ms / 1000;
    if (!audio || audio === this.unseekable || audio.duration < seconds) return;
    audio.currentTime = seconds;
  }

  /** Also ends the download. */
  stop(): void {
    this.audio?.pause();
    this.audio?.removeAttribute('src');
    this.audio?.load();
    this.audio = undefined;
  }
}
