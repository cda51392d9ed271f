import { reload, seek } from '@/services/core/broken-media';

/**
 * What a sound tells whoever keeps step with it: to wait for it, over a slow line again and again; to stop until a tap,
 * which Safari wants on iPhone and iPad, and which fetches anew what has broken off; or to go on, also without it.
 */
export type SoundSignal = 'wait' | 'stop' | 'go';

/** Nobody hears a sound that is out of step by less, but a seek makes it wait for a moment. */
const IN_STEP_SECONDS = 0.2;

/** Without a loudspeaker Firefox fails within this time after "playing", at every try. So may a damaged sound. */
const FIRST_MS = 500;

/** Plays one sound at a time. Without a sound every operation does nothing. */
export class SoundPlayer {
  private audio?: HTMLAudioElement;
  /** One that begins without knowing its length, such as a voice from Firefox: other browsers silence it for a seek. */
  private unseekable?: HTMLAudioElement;

  play(url: string, follow?: (signal: SoundSignal) => void): void {
    this.stop();
    const audio = (this.audio = new Audio(url));
    let begunAt = Infinity;
    const tell = (signal: SoundSignal) => audio === this.audio && follow?.(signal);
    audio.onwaiting = () => tell('wait');
    audio.onended = () => tell('go');
    audio.onplaying = () => {
      // Over a slow line it begins again and again.
      begunAt = Math.min(begunAt, Date.now());
      tell('go');
    };
    audio.onerror = () => {
      // What fails before it has been heard may do so for ever. How far it has come is no sign: WebKit says 0 by now.
      tell(Date.now() - begunAt > FIRST_MS ? 'stop' : 'go');
      begunAt = Infinity;
    };
    audio.onloadedmetadata = () => {
      if (audio.duration === Infinity) this.unseekable = audio;
    };
    this.resume(() => tell('stop'));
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
    if (Math.abs(audio.currentTime - seconds) > IN_STEP_SECONDS) seek(audio, seconds);
  }

  /** Also ends the download. */
  stop(): void {
    this.audio?.pause();
    this.audio?.removeAttribute('src');
    this.audio?.load();
    this.audio = undefined;
  }
}
