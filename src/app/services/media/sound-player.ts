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

  /** Leaves a sound alone that isn't known to reach so far: one from another kind of browser would fall silent. */
  seekTo(ms: number): void {
    const { audio } = this;
    const seconds = ms / 1000;
    if (!audio || audio.duration === Infinity || audio.duration < seconds) return;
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
