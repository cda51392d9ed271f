/** The keys under which a record is found. */
export type KeysOf<T> = (record: Readonly<T>) => (string | undefined)[];

/** Finds records by a key without looking at the others. It knows only what it is told by `put` and `drop`. */
export class RecordIndex<T extends { id: string }> {
  private readonly groups = new Map<string | undefined, Map<string, T>>();
  private readonly ranks = new Map<string, number>();
  private count = 0;

  constructor(
    private readonly keysOf: KeysOf<T>,
    records: Iterable<T>,
  ) {
    for (const record of records) this.put(record);
  }

  /** Oldest first, also when a record has come to its key by a later change. */
  find(key: string): T[] {
    const records = [...(this.groups.get(key)?.values() ?? [])];
    return records.sort((a, b) => this.ranks.get(a.id)! - this.ranks.get(b.id)!);
  }

  put(record: T, former?: T): void {
    if (former) this.leave(former);
    else this.ranks.set(record.id, this.count++);
    for (const key of this.keysOf(record)) {
      if (key) this.groups.set(key, (this.groups.get(key) ?? new Map()).set(record.id, record));
    }
  }

  drop(record: T): void {
    this.leave(record);
    this.ranks.delete(record.id);
  }

  private leave(record: T): void {
    for (const key of this.keysOf(record)) {
      const group = this.groups.get(key);
      group?.delete(record.id);
      if (!group?.size) this.groups.delete(key);
    }
  }
}
