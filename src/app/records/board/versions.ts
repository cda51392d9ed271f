/** What the members of a room share beside the objects on their board, as it is named among the versions. */
export const SHARED = { paper: 'paper', picture: 'picture', zoom: 'zoom', visibility: 'visibility' } as const;

/** What a member knows: the names of things that are there, and of those that are gone, each with its version. */
export interface Known {
  here: [name: string, version: number][];
  gone: [name: string, version: number][];
}

/** Counts beyond it come from no board, and would leave no room for later ones. */
const MOST = 1e9;

/**
 * Tells which of two changes to the same thing is the later one, wherever they were made. A version is a count that
 * grows past every one seen; its fraction decides between members who have counted alike.
 */
export class Versions {
  private readonly latest = new Map<string, number>();
  private count = 0;

  next(): number {
    return ++this.count + Math.random();
  }

  /** The version of a change that is made here now. */
  renew(...names: string[]): number {
    const version = this.next();
    for (const name of names) this.take(name, version);
    return version;
  }

  /** Notes a change, and answers whether it is news. One that doesn't tell its version is as new as its arrival. */
  take(name: string, sent?: unknown): boolean {
    const version = typeof sent === 'number' && sent >= 0 && sent < MOST ? sent : this.next();
    if (version <= (this.latest.get(name) ?? -1)) return false;
    this.latest.set(name, version);
    this.count = Math.max(this.count, Math.floor(version));
    return true;
  }

  /** 0 for what was never changed. */
  of(name: string): number {
    return this.latest.get(name) ?? 0;
  }

  knows(name: string): boolean {
    return this.latest.has(name);
  }

  known(hasObject: (id: string) => boolean): Known {
    const known: Known = { here: [], gone: [] };
    for (const entry of this.latest) {
      const isHere = Object.hasOwn(SHARED, entry[0]) || hasObject(entry[0]);
      known[isHere ? 'here' : 'gone'].push(entry);
    }
    return known;
  }
}

/** What a peer says that it knows. */
export function knownIn(sent: unknown): Known {
  const { here, gone }: Record<string, unknown> = Object(sent);
  const isEntry = (entry: unknown): entry is [string, number] =>
    Array.isArray(entry) && typeof entry[0] === 'string' && Number.isFinite(entry[1]);
  const entriesIn = (list: unknown) => (Array.isArray(list) ? list.filter(isEntry) : []);
  return { here: entriesIn(here), gone: entriesIn(gone) };
}
