import { Expiring } from './expiring';
import { refuse } from './operation';
import { MINUTE } from './time';

/** Lets something happen only so often, for each key, within any stretch of time of the given length. */
export class Limit {
  private readonly times: Expiring<number[]>;

  constructor(
    private readonly most: number,
    private readonly stretch: number,
    private readonly reason: string,
  ) {
    this.times = new Expiring(stretch);
  }

  /** Refuses, saying for how long, while the key has used up its share. */
  check(key: string): void {
    const oldest = this.times.get(key)?.at(-this.most);
    const wait = oldest === undefined ? 0 : oldest + this.stretch - Date.now();
    if (wait > 0) refuse(`${this.reason}，请${Math.ceil(wait / MINUTE)}分钟后再试`);
  }

  count(key: string): void {
    this.times.set(key, [...(this.times.get(key) ?? []), Date.now()].slice(-this.most));
  }

  /** Starts anew for one key, or for all. */
  clear(key?: string): void {
    if (key) this.times.delete(key);
    else this.times.deleteWhere(() => true);
  }
}
