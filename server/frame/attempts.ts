import { Expiring } from './expiring';
import { Limit } from './limit';
import { DAY, HOUR } from './time';

/** So many within so long. */
type Share = [most: number, stretch: number];

/** What one address may try with one thing, what it may try at all, and what all addresses may together. */
type Shares = Record<'each' | 'address' | 'all', Share>;

/** Few enough that nobody hits upon a code of four digits. */
const GUESSES: Shares = { each: [10, HOUR], address: [20, HOUR], all: [100, DAY] };
const ALL = 'all';

const counted: Attempts[] = [];

/**
 * Counts what a stranger could try until it works, for each thing that it is tried with: a number, an account. No
 * address uses up another's tries with a thing, and the common share doesn't hold where somebody was right lately.
 */
export class Attempts {
  private readonly limits: Record<keyof Shares, Limit>;
  private readonly trusted = new Expiring<true>(30 * DAY);

  constructor(reason: string, { each, address, all } = GUESSES) {
    const limit = ([most, stretch]: Share) => new Limit(most, stretch, reason);
    this.limits = { each: limit(each), address: limit(address), all: limit(all) };
    counted.push(this);
  }

  /** Refuses, saying for how long, while a share is used up. */
  check(thing: string, address: string): void {
    const place = placeOf(thing, address);
    this.limits.each.check(place);
    this.limits.address.check(address);
    if (!this.trusted.get(place)) this.limits.all.check(ALL);
  }

  count(thing: string, address: string): void {
    const place = placeOf(thing, address);
    this.limits.each.count(place);
    this.limits.address.count(address);
    if (!this.trusted.get(place)) this.limits.all.count(ALL);
  }

  /** Whoever was right is no stranger there, and their slips count no more. */
  succeed(thing: string, address: string): void {
    const place = placeOf(thing, address);
    const slips = this.limits.each.countOf(place);
    this.limits.each.clear(place);
    this.limits.address.takeBack(address, slips);
    // Those of a trusted place were never counted there, and would forgive strangers theirs.
    if (!this.trusted.get(place)) this.limits.all.takeBack(ALL, slips);
    this.trusted.set(place, true);
  }

  clear(): void {
    Object.values(this.limits).forEach((limit) => limit.clear());
    this.trusted.deleteWhere(() => true);
  }
}

/** For the tests: starts all counts anew. */
export function clearAttempts(): void {
  counted.forEach((attempts) => attempts.clear());
}

const placeOf = (thing: string, address: string) => `${thing} ${address}`;
