import { EventEmitter } from 'node:events';
import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import Database from 'libsql';
import { Obstacle } from './obstacle';
import { RecordIndex, type KeysOf } from './record-index';
import { timeText } from './time';

export interface Stored {
  id: string;
  createTime: string;
}

/** A record before it is stored: id and time are filled in unless given. */
export type Fresh<T extends Stored> = Omit<T, keyof Stored> & Partial<Stored>;

interface KindOptions<T> {
  /** Fields that name the user to whom a record belongs. It is removed with that account. */
  owners?: (keyof T)[];
  /** Fields that name other users who took part. The record outlives their accounts, anonymised. */
  parties?: (keyof T)[];
  /** For parties named inside a list or a text: answers those fields with every user id passed through `swap`. */
  nestedParties?: (record: T, swap: (userId: string) => string) => Partial<T>;
  /** Kinds that name the same sequence never share an id. */
  sequence?: string;
  /** What records stored by an older version lack. */
  defaults?: Partial<T>;
  /** For kinds that grow without end: whether no deadline stands in a record any more. */
  isClosed?: (record: Readonly<T>) => boolean;
}

type AnyKind = Pick<Kind<Stored>, 'unload' | 'naming' | 'replaceUser'>;

interface Transaction {
  /** Each takes one write back in memory, as the database does by itself. */
  undo: (() => void)[];
  effects: (() => void)[];
}

/** Longer texts stay in the database. A record that is shorter as a whole holds none. */
const LONG_TEXT = 10_000;

/** Stands in records for a user whose account is gone. */
export const FORMER_USER = 'former-user';

/** Says "freed" with an id that its account has given up, so that what is kept in memory reaches no next owner. */
export const userEvents = new EventEmitter<{ freed: [userId: string] }>();

let db: Database.Database;
let transaction: Transaction | undefined;
/** Preparing one anew takes longer than running it, and leaves memory that only the next collection frees. */
const statements = new Map<string, Database.Statement>();
const kinds: AnyKind[] = [];

export function openStore(file: string): void {
  db = connect(file);
  statements.clear();
  db.exec(`create table if not exists record (kind text, id text, body text not null, primary key (kind, id));
    create table if not exists sequence (name text primary key, last integer not null)`);
  kinds.forEach((kind) => kind.unload());
}

function connect(file: string): Database.Database {
  try {
    mkdirSync(dirname(file), { recursive: true });
    const database = new Database(file);
    database.exec('pragma locking_mode = exclusive; pragma journal_mode = wal; pragma synchronous = full');
    return database;
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code === 'SQLITE_BUSY') throw new Obstacle(`Another server is using ${file}. Stop it, or set DATA_DIR.`);
    // A file of somebody else is no more than an "I/O error" to the database.
    const advice = 'See whose it is and whether the disk has room, or set DATA_DIR.';
    throw new Obstacle(`Can't use ${file} (${message}). ${advice}`);
  }
}

/** Drops all records of the open store. */
export function emptyStore(): void {
  db.exec('delete from record; delete from sequence');
  kinds.forEach((kind) => kind.unload());
}

/** Every stored record as its text, under kind and id: for checks that nothing has changed. */
export function dumpStore(): Map<string, string> {
  const rows = prepare('select kind, id, body from record').all() as { kind: string; id: string; body: string }[];
  return new Map(rows.map(({ kind, id, body }) => [`${kind} ${id}`, body]));
}

export function closeStore(): void {
  db.close();
}

/** Keeps all writes of `run`, or none if it throws. It must not wait for anything. A nested call joins the outer one. */
export function atomic<T>(run: () => T): T {
  if (transaction) return run();
  db.exec('begin');
  transaction = { undo: [], effects: [] };
  const { undo, effects } = transaction;
  let result: T;
  try {
    result = run();
    db.exec('commit');
  } catch (error) {
    undo.reverse().forEach((takeBack) => takeBack());
    if (db.inTransaction) db.exec('rollback');
    throw error;
  } finally {
    transaction = undefined;
  }
  effects.forEach(runEffect);
  return result;
}

/** The writes are kept by now, so a failed effect must not make the operation look refused. */
function runEffect(effect: () => void): void {
  try {
    effect();
  } catch (error) {
    console.error(error);
  }
}

/** Runs what can't be taken back (a push, a timer) once the writes around it are safe, and never if they fail. */
export function afterCommit(effect: () => void): void {
  if (transaction) transaction.effects.push(effect);
  else effect();
}

/** All records in which a user has any part, each as its kind and id. */
export function recordsNaming(userId: string): [kind: string, id: string][] {
  return kinds.flatMap((kind) => kind.naming(userId));
}

/** Gives all records of a user to another id. */
export function renameUser(userId: string, newId: string): void {
  atomic(() => kinds.forEach((kind) => kind.replaceUser(userId, newId)));
  afterCommit(() => userEvents.emit('freed', userId));
}

/** Removes what a user owns and anonymises what they took part in. */
export function forgetUser(userId: string): void {
  renameUser(userId, FORMER_USER);
}

function prepare(sql: string): Database.Statement {
  const statement = statements.get(sql) ?? db.prepare(sql);
  statements.set(sql, statement);
  return statement;
}

function nextId(sequence: string): string {
  const sql = 'insert into sequence values (?, 1) on conflict do update set last = last + 1 returning last';
  const [row] = prepare(sql).all(sequence) as { last: number }[];
  return String(row.last);
}

/**
 * All records of one kind, oldest first: read from memory, written through to the database. Their long texts would fill
 * the memory, so each look at one reads the database.
 */
export class Kind<T extends Stored> {
  private loaded?: Map<string, T>;
  private readonly indexes = new Map<KeysOf<T>, RecordIndex<T>>();
  private readonly openRecords = this.index((record) => (this.options.isClosed?.(record) ? [] : ['open']));

  constructor(
    private readonly name: string,
    private readonly options: KindOptions<T> = {},
  ) {
    kinds.push(this);
  }

  get(id: string): Readonly<T> | undefined {
    return this.records.get(id);
  }

  all(): Readonly<T>[] {
    return [...this.records.values()];
  }

  filter(test: (record: Readonly<T>) => unknown): Readonly<T>[] {
    return this.all().filter(test);
  }

  find(test: (record: Readonly<T>) => unknown): Readonly<T> | undefined {
    return this.all().find(test);
  }

  /** Those in which a deadline may stand. */
  open(): Readonly<T>[] {
    return this.options.isClosed ? this.openRecords('open') : this.all();
  }

  /** For kinds that grow without end: makes a function that finds the records of a key, oldest first, without a scan. */
  index(keysOf: KeysOf<T>): (key: string) => Readonly<T>[] {
    return (key) => {
      if (!this.indexes.has(keysOf)) this.indexes.set(keysOf, new RecordIndex(keysOf, this.records.values()));
      return this.indexes.get(keysOf)!.find(key);
    };
  }

  /** Stores a new record. A counted id is never used twice, not even after its record is removed. */
  add(fresh: Fresh<T>): Readonly<T> {
    return atomic(() => {
      const id = fresh.id ?? nextId(this.options.sequence ?? this.name);
      return this.write({ ...fresh, id, createTime: fresh.createTime ?? timeText() } as T);
    });
  }

  /** Replaces a record by a copy with the changes. */
  update(id: string, changes: Partial<Omit<T, 'id'>>): Readonly<T> {
    const record = this.get(id);
    if (!record) throw new Error(`There is no ${this.name} ${id}`);
    return this.write({ ...record, ...changes });
  }

  remove(id: string): void {
    const record = this.get(id);
    if (!record) return;
    // Only the database knows where it stood among the others.
    transaction?.undo.push(() => this.unload());
    prepare('delete from record where kind = ? and id = ?').run(this.name, id);
    this.drop(record);
  }

  /** For the store alone: forgets what is in memory, so that the database is read again. */
  unload(): void {
    this.loaded = undefined;
    this.indexes.clear();
  }

  /** For the store alone: see `recordsNaming`. */
  naming(userId: string): [kind: string, id: string][] {
    const { owners = [], parties = [], nestedParties } = this.options;
    const isNamed = (record: T) => {
      const names = new Set<unknown>([...owners, ...parties].map((field) => record[field]));
      nestedParties?.(record, (id) => (names.add(id), id));
      return names.has(userId);
    };
    return this.filter(isNamed).map(({ id }) => [this.name, id]);
  }

  /** For the store alone: see `renameUser` and `forgetUser`. */
  replaceUser(userId: string, newId: string): void {
    const { owners = [], parties = [], nestedParties } = this.options;
    const swap = (id: string) => (id === userId ? newId : id);
    if (!owners.length && !parties.length && !nestedParties) return;
    for (const record of this.all()) {
      const fields = [...owners, ...parties].filter((field) => record[field] === userId);
      const changes = {
        ...nestedParties?.(record, swap),
        ...Object.fromEntries(fields.map((field) => [field, newId])),
      };
      if (Object.entries(changes).every(([field, value]) => isDeepStrictEqual(value, record[field as keyof T])))
        continue;
      const changed = { ...record, ...changes };
      const isGone = newId === FORMER_USER && fields.some((field) => owners.includes(field));
      if (isGone || fields.includes('id')) this.remove(record.id);
      if (!isGone) this.write(changed);
    }
  }

  private get records(): Map<string, T> {
    if (this.loaded) return this.loaded;
    // Long ones one by one, for together they may be more than the memory holds.
    const sql = 'select id, iif(length(body) < ?, body, null) as short from record where kind = ? order by rowid';
    const rows = prepare(sql).all(LONG_TEXT, this.name) as { id: string; short: string | null }[];
    const records = rows.map(({ id, short }) => {
      const body = short ?? this.read<string>(id, 'body');
      return this.lighten({ ...this.options.defaults, ...JSON.parse(body) }, body);
    });
    return (this.loaded = new Map(records.map((record) => [record.id, record])));
  }

  private read<V>(id: string, column: string, ...values: string[]): V {
    const sql = `select ${column} as value from record where kind = ? and id = ?`;
    const [row] = prepare(sql).all(...values, this.name, id) as { value: V }[];
    return row?.value;
  }

  /** What stays in memory of a record that is written as `body`. */
  private lighten(record: T, body: string): T {
    if (body.length < LONG_TEXT) return record;
    const light = { ...record };
    for (const [field, value] of Object.entries(record)) {
      if (typeof value !== 'string' || value.length < LONG_TEXT) continue;
      Object.defineProperty(light, field, { get: this.readerOf(record.id, field), enumerable: true });
    }
    return light;
  }

  /** Apart from where the record is at hand, or the function would hold it in memory. */
  private readerOf(id: string, field: string): () => string {
    return () => this.read<string>(id, 'body ->> ?', `$.${field}`);
  }

  private write(written: T): T {
    const body = JSON.stringify(written);
    const record = this.lighten(written, body);
    const former = this.records.get(record.id);
    transaction?.undo.push(() => this.takeBack(record, former));
    const sql = 'insert into record values (?, ?, ?) on conflict do update set body = excluded.body';
    prepare(sql).run(this.name, record.id, body);
    this.keep(record, former);
    return record;
  }

  private takeBack(record: T, former?: T): void {
    if (!this.loaded) return;
    if (former) this.keep(former, record);
    else this.drop(record);
  }

  private keep(record: T, former?: T): void {
    this.indexes.forEach((index) => index.put(record, former));
    this.records.set(record.id, record);
  }

  private drop(record: T): void {
    this.indexes.forEach((index) => index.drop(record));
    this.records.delete(record.id);
  }
}
