/** Tells the time without what a sleeping phone has missed: its sound then stands still together with the page. */
export class SoundTime {
  private readonly context = new AudioContext();
  private last = { clock: performance.now(), sound: 0 };
  private missedMs = 0;
  private isAsleep = false;

  now(): number {
    const clock = performance.now();
    const sound = this.context.currentTime * 1000;
    const still = clock - this.last.clock - (sound - this.last.sound);
    // A sound that only begins late, as with a wireless headset, has missed nothing. Neither has a device without any.
    this.isAsleep = sound > 0 && still > (this.isAsleep ? 50 : 1500);
    if (this.isAsleep) this.missedMs += still;
    this.last = { clock, sound };
    return clock - this.missedMs;
  }

  end(): void {
    void this.context.close();
  }
}
