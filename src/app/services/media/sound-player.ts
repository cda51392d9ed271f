const NEAR_SECONDS = 0.3;

/** Plays one sound at a time. Without a sound every operation does nothing. */
export class SoundPlayer {
  private audio?: HTMLAudioElement;

  /** `refused`: the browser sounds only from a tap, as Safari does on iPhone and iPad. */
  play(url: string, refused?: () => void): void {
    this.stop();
    this.audio = new Audio(url);
    this.resume(refused);
  }

  pause(): void {
    this.audio?.pause();
  }

  /** A sound that has ended stays silent: the browser would begin it again. */
  resume(refused?: () => void): void {
    const { audio } = this;
    if (audio?.ended) return;
    audio?.play().catch((error: Error) => {
      if (error.name === 'NotAllowedError' && audio === this.audio) refused?.();
      if (error.name !== 'AbortError') console.warn('A sound could not be played.', error);
    });
  }

  /** Leaves a sound alone that is nearly there: one that was recorded in Firefox falls silent wherever it is sought. */
  seekTo(ms: number): void {
    const { audio } = this;
    if (audio && Math.abs(audio.currentTime - ms / 1000) > NEAR_SECONDS) audio.currentTime = ms / 1000;
  }

  /** Also ends the download. */
  stop(): void {
    this.audio?.pause();
    this.audio?.removeAttribute('src');
    this.audio?.load();
    this.audio = undefined;
  }
}
