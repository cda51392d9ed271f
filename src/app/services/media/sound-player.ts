/** Plays one sound at a time. Without a sound every operation does nothing. */
export class SoundPlayer {
  private audio?: HTMLAudioElement;

  play(url: string): void {
    this.stop();
    this.audio = new Audio(url);
    this.resume();
  }

  pause(): void {
    this.audio?.pause();
  }

  /** A sound that has ended stays silent: the browser would begin it again. */
  resume(): void {
    if (this.audio?.ended) return;
    this.audio?.play().catch((error: Error) => {
      if (error.name !== 'AbortError') console.warn('A sound could not be played.', error);
    });
  }

  seekTo(ms: number): void {
    if (this.audio) this.audio.currentTime = ms / 1000;
  }

  /** Also ends the download. */
  stop(): void {
    this.audio?.pause();
    this.audio?.removeAttribute('src');
    this.audio?.load();
    this.audio = undefined;
  }
}
