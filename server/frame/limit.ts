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
    const oldest = this.recent(key).at(-this.most);
    if (oldest === undefined) return;
    refuse(`${this.reason}，请${Math.ceil((oldest + this.stretch - Date.now()) / MINUTE)}分钟后再试`);
  }

  isUsedUp(key: string): boolean {
    return this.recent(key).length >= this.most;
  }

  count(key: string): void {
    this.times.set(key, [...this.recent(key), Date.now()].slice(-this.most));
  }

  countOf(key: string): number {
    return this.recent(key).length;
  }

  /** Forgives so many of the key's counts. */
  takeBack(key: string, count: number): void {
    this.times.set(key, this.recent(key).slice(count));
  }

  /** Starts anew for one key, or for all. */
  clear(key?: string): void {
    if (key) this.times.delete(key);
    else this.times.deleteWhere(() => true);
  }

  private recent(key: string): number[] {
    return (this.times.get(key) ?? []).filter((time) => time > Date.now() - this.stretch);
  }
}
