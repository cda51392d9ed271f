import { Expiring } from './expiring';
import { Limit } from './limit';
import { DAY, HOUR, MINUTE } from './time';

/** So many within so long. */
type Share = [most: number, stretch: number];

/** What one address may try with one thing, what it may try at all, and from how many on by all strangers are suspect. */
type Shares = Record<'each' | 'address' | 'all', Share>;

/** Few enough that nobody hits upon a code of four digits, as long as strangers then need more than one. */
const GUESSES: Shares = { each: [10, HOUR], address: [20, HOUR], all: [100, DAY] };
const ALL = 'all';

const counted: Attempts[] = [];

/**
 * Counts what a stranger could try until it works, for each thing that it is tried with: a number, an account. No
 * address uses up another's tries.
 */
export class Attempts {
  private readonly limits: Record<keyof Shares, Limit>;
  private readonly trusted = new Expiring<true>(30 * DAY);
  /** Where a suspect was right once. */
  private readonly halfProven = new Expiring<true>(10 * MINUTE);

  constructor(reason: string, { each, address, all } = GUESSES) {
    const limit = ([most, stretch]: Share) => new Limit(most, stretch, reason);
    this.limits = { each: limit(each), address: limit(address), all: limit(all) };
    counted.push(this);
  }

  /** Refuses, saying for how long, while a share of this address is used up. */
  check(thing: string, address: string): void {
    this.limits.each.check(placeOf(thing, address));
    this.limits.address.check(address);
  }

  /**
   * Whether so many have tried in vain that a stranger needs more than luck. To refuse all would let any of them lock
   * the others out. Where somebody was right lately nobody is suspect.
   */
  isSuspect(thing: string, address: string): boolean {
    return this.limits.all.isUsedUp(ALL) && !this.trusted.get(placeOf(thing, address));
  }

  /** Whether being right is proof enough: a suspect has to be so twice in a row, which takes millions of tries. */
  accept(thing: string, address: string): boolean {
    const place = placeOf(thing, address);
    if (!this.isSuspect(thing, address) || this.halfProven.get(place)) return true;
    this.halfProven.set(place, true);
    return false;
  }

  count(thing: string, address: string): void {
    const place = placeOf(thing, address);
    this.limits.each.count(place);
    this.halfProven.delete(place);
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
    [this.trusted, this.halfProven].forEach((places) => places.deleteWhere(() => true));
  }
}

/** For the tests: starts all counts anew. */
export function clearAttempts(): void {
  counted.forEach((attempts) => attempts.clear());
}

const placeOf = (thing: string, address: string) => `${thing} ${address}`;
