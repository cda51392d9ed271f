/** A running clock reads the time twice a second, so only where the page stood still can so much be missing at once. */
const SHORTEST_SLEEP_MS = 1500;

/** The time without what the device has slept: the microphone has missed that too. A sound that stood still tells. */
export class WakingTime {
  private sound?: AudioContext;
  private last = { time: 0, sound: 0 };
  private sleptMs = 0;

  now(): number {
    const [time, sound] = [performance.now(), 1000 * (this.sound?.currentTime ?? 0)];
    const missing = time - this.last.time - (sound - this.last.sound);
    // A sound that has yet to begin misses nothing: a wireless headset opens late, and some devices have none.
    if (this.last.sound && missing > SHORTEST_SLEEP_MS) this.sleptMs += missing;
    this.last = { time, sound };
    return time - this.sleptMs;
  }

  /** For each stretch anew, because a sound may not come back by itself from what has interrupted it. */
  begin(): void {
    this.end();
    try {
      this.sound = new AudioContext();
      this.sound.resume().catch(() => undefined);
    } catch {
      // Without it, a sleep counts as time.
    }
  }

  end(): void {
    this.sound?.close().catch(() => undefined);
    this.sound = undefined;
    this.last.sound = 0;
  }
}
