import { atomic, type Kind, type Stored } from './store';
import { MINUTE, SECOND } from './time';

/** A step that has failed rests this long, so that it does not fill the terminal. */
const RETRY_TIME = MINUTE;

const watchers: ((now: number) => void)[] = [];
const audits: (() => string[])[] = [];

/** Runs what no request waits for: all its writes are kept or none, and its failure ends nothing else. */
export function guarded(run: () => void): boolean {
  try {
    atomic(run);
    return true;
  } catch (error) {
    console.error(error);
    return false;
  }
}

/**
 * Acts on each record within a second of the moment that `dueAt` reads from it, so a restart loses no deadline.
 * `act` is repeated until the record is no longer due. Call this once, at the top level of the record's file.
 */
export function onDeadline<T extends Stored>(
  kind: Kind<T>,
  dueAt: (record: Readonly<T>) => number | undefined,
  act: (record: Readonly<T>) => void,
): void {
  // By the record itself: any change makes a new one, which is tried at once.
  const retryAt = new WeakMap<object, number>();
  watchers.push((now) => {
    for (const { id } of kind.open()) {
      // An earlier step may have changed or removed it.
      const record = kind.get(id);
      if (!record || (retryAt.get(record) ?? 0) > now) continue;
      if (!attempt(record, now)) retryAt.set(kind.get(id) ?? record, now + RETRY_TIME);
    }
  });

  audits.push(() => {
    const open = new Set(kind.open());
    const forgotten = kind.filter((record) => !open.has(record) && (dueAt(record) ?? Infinity) < Infinity);
    return forgotten.map((record) => `closed, but with a deadline: ${JSON.stringify(record)}`);
  });

  function attempt(record: Readonly<T>, now: number): boolean {
    try {
      return (dueAt(record) ?? Infinity) > now || guarded(() => act(record));
    } catch (error) {
      console.error(error);
      return false;
    }
  }
}

/** Has `watch` look as often as the deadlines are, until the answered function is called. */
export function watchTime(watch: () => void): () => void {
  watchers.push(watch);
  return () => void watchers.splice(watchers.indexOf(watch), 1);
}

/** Acts on all that is due by now. */
export function meetDeadlines(): void {
  watchers.forEach((watch) => watch(Date.now()));
}

/** For the tests: names the records whose kind takes them for closed too early, so that their deadline would pass. */
export function auditDeadlines(): string[] {
  return audits.flatMap((audit) => audit());
}

/** Follows the clock until the answered function is called. */
export function runDeadlines(): () => void {
  const timer = setInterval(meetDeadlines, SECOND);
  return () => clearInterval(timer);
}
