import { reload } from '@/services/core/broken-media';

/**
 * For whoever keeps step with a sound. It is "awaited" until it arrives, over a slow line again and again; "halted" until
 * a tap, which Safari wants on iPhone and iPad, and which fetches anew what has broken off; else "free", also if it never
 * sounds.
 */
export type SoundState = 'awaited' | 'halted' | 'free';

/** Plays one sound at a time. Without a sound every operation does nothing. */
export class SoundPlayer {
  private audio?: HTMLAudioElement;
  /** One that begins without knowing its length, such as a voice from Firefox: other browsers silence it for a seek. */
  private unseekable?: HTMLAudioElement;

  play(url: string, follow?: (state: SoundState) => void): void {
    this.stop();
    const audio = (this.audio = new Audio(url));
    let sounds = false;
    const tell = (state: SoundState) => audio === this.audio && follow?.(state);
    audio.onwaiting = () => tell('awaited');
    audio.onended = () => tell('free');
    audio.onplaying = () => {
      sounds = true;
      tell('free');
    };
    audio.onerror = () => {
      // What fails before it sounds may do so for ever.
      tell(sounds ? 'halted' : 'free');
      sounds = false;
    };
    audio.onloadedmetadata = () => {
      if (audio.duration === Infinity) this.unseekable = audio;
    };
    this.resume(() => tell('halted'));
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
