import { NO_MONEY_TEXT } from '@/records/question';
import { refuse } from '../../frame/operation';
import { Kind, atomic, type Stored } from '../../frame/store';

/** Whose money it is. Only the marketplace and the outside world may fall below zero. */
export type Holder =
  { kind: 'user'; userId: string } | { kind: 'channel'; channelCode: string } | { kind: 'marketplace' | 'outside' };

/** In whole fen: what can be spent, what is held back for a question, and what an order has yet to release. */
export interface Sums {
  usable: number;
  frozen: number;
  onway: number;
}

/** Somewhere that money can lie. */
export interface Place {
  holder: Holder;
  part: keyof Sums;
}

export type Purpose = 'top-up' | 'earning' | 'payment' | 'refund' | 'hold' | 'release' | 'cash-out';

export interface Transfer<At = Place> {
  from: At;
  to: At;
  /** What leaves `from`. */
  fen: number;
  /** The part of it that goes to the marketplace instead of arriving. */
  feeFen?: number;
  /** What the money logs call it. */
  title: string;
  purpose: Purpose;
  /** The question or order that it belongs to. Money is frozen or on the way only for one of these. */
  subjectId?: string;
  /** Only for seeding a past. */
  createTime?: string;
}

/** Bookings name an account by its own id, so they stay whole when its user id changes or passes to somebody else. */
interface Account extends Stored, Sums {
  kind: Holder['kind'];
  userId?: string;
  channelCode?: string;
}

interface Entry {
  accountId: string;
  part: keyof Sums;
}

export type Booking = Stored & Omit<Transfer<Entry>, 'createTime'>;

export interface StatementLine extends Sums {
  booking: Readonly<Booking>;
}

const NOTHING: Sums = { usable: 0, frozen: 0, onway: 0 };

const accounts = new Kind<Account>('account', { parties: ['userId'] });
const bookings = new Kind<Booking>('booking');
const accountsNamed = accounts.index((account) => [nameOf(account)]);
const bookingsAbout = bookings.index(({ subjectId }) => [subjectId]);
const bookingsOf = bookings.index((booking) => changesOf(booking).map(([{ accountId }]) => accountId));

export const ofUser = (userId: string): Holder => ({ kind: 'user', userId });
export const ofChannel = (channelCode: string): Holder => ({ kind: 'channel', channelCode });

export const usable = (holder: Holder): Place => ({ holder, part: 'usable' });
export const frozen = (holder: Holder): Place => ({ holder, part: 'frozen' });
export const onway = (holder: Holder): Place => ({ holder, part: 'onway' });

export const MARKETPLACE = usable({ kind: 'marketplace' });
export const OUTSIDE = usable({ kind: 'outside' });

export function sumsOf(holder: Holder): Sums {
  const { usable, frozen, onway } = findAccount(holder) ?? NOTHING;
  return { usable, frozen, onway };
}

/** The only way to change a sum. A shortfall refuses and moves nothing; an amount of 0 books nothing. */
export function transfer({ from, to, ...details }: Transfer): void {
  const { fen, feeFen = 0, subjectId } = details;
  if (![fen, feeFen].every(Number.isSafeInteger) || feeFen < 0 || feeFen > fen)
    throw new Error(`Can't transfer ${fen} fen with a fee of ${feeFen}`);
  if (!subjectId && [from, to].some(({ part }) => part !== 'usable'))
    throw new Error('Money is held only for a question or an order');
  if (!fen) return;
  if (available(from, subjectId) < fen) refuse(NO_MONEY_TEXT);
  atomic(() => {
    const booking = bookings.add({ ...details, from: entryOf(from), to: entryOf(to) });
    for (const [{ accountId, part }, change] of changesOf(booking))
      accounts.update(accountId, { [part]: accounts.get(accountId)![part] + change });
  });
}

/** What is frozen or on the way for one question or order, place by place. */
export function heldFor(subjectId: string): { place: Place; fen: number }[] {
  const changes = bookingsAbout(subjectId).flatMap(changesOf);
  return totals(changes.filter(([{ part }]) => part !== 'usable'))
    .filter(([, fen]) => fen)
    .map(([{ accountId, part }, fen]) => ({ place: { holder: holderOf(accounts.get(accountId)!), part }, fen }));
}

/** The questions and orders for which money is held. */
export function heldSubjects(): string[] {
  const subjects = new Set(bookings.all().flatMap(({ subjectId }) => subjectId ?? []));
  return [...subjects].filter((id) => heldFor(id).length);
}

/**
 * The bookings that explain a holder's sums, oldest first: each with its change of the usable money, and with what it
 * has brought that is still frozen or on the way. They add up to the sums.
 */
export function statementOf(holder: Holder): StatementLine[] {
  const id = findAccount(holder)?.id ?? '';
  const lines = bookingsOf(id).map((booking) => {
    const line = { booking, ...NOTHING };
    for (const [at, fen] of changesOf(booking)) if (at.accountId === id) line[at.part] += fen;
    return line;
  });
  const released = new Map<string, number>();
  for (const line of lines.toReversed())
    for (const part of ['frozen', 'onway'] as const) {
      if (!line[part]) continue;
      const key = `${part} ${line.booking.subjectId}`;
      const rest = line[part] - (released.get(key) ?? 0);
      released.set(key, Math.max(0, -rest));
      line[part] = Math.max(0, rest);
    }
  return lines.filter(({ usable, frozen, onway }) => usable || frozen || onway);
}

/** What is wrong with the books: nothing, as long as sums change by `transfer` alone. */
export function auditLedger(): string[] {
  const faults: string[] = [];
  let total = 0;
  for (const account of accounts.all()) {
    const lines = statementOf(holderOf(account));
    for (const part of ['usable', 'frozen', 'onway'] as const) {
      const place = `${part} of ${JSON.stringify(holderOf(account))} is ${account[part]}`;
      const sum = lines.reduce((sum, line) => sum + line[part], 0);
      if (account[part] !== sum) faults.push(`${place}, its statement adds up to ${sum}`);
      if (account[part] < 0 && !mayOwe(account)) faults.push(place);
      total += account[part];
    }
  }
  return total ? [...faults, `All accounts add up to ${total}`] : faults;
}

/** What is held for one question or order never pays for another. */
function available({ holder, part }: Place, subjectId = ''): number {
  if (part === 'usable') return mayOwe(holder) ? Infinity : sumsOf(holder).usable;
  return (
    heldFor(subjectId).find(({ place }) => place.part === part && nameOf(place.holder) === nameOf(holder))?.fen ?? 0
  );
}

function mayOwe({ kind }: Pick<Holder, 'kind'>): boolean {
  return kind === 'marketplace' || kind === 'outside';
}

function changesOf({ from, to, fen, feeFen = 0 }: Booking): [Entry, number][] {
  const fee: [Entry, number][] = feeFen ? [[entryOf(MARKETPLACE), feeFen]] : [];
  return [[from, -fen], [to, fen - feeFen], ...fee];
}

function totals(changes: [Entry, number][]): [Entry, number][] {
  const sums = new Map<string, [Entry, number]>();
  for (const [entry, fen] of changes) sums.set(keyOf(entry), [entry, (sums.get(keyOf(entry))?.[1] ?? 0) + fen]);
  return [...sums.values()];
}

function keyOf({ accountId, part }: Entry): string {
  return `${accountId} ${part}`;
}

/** An account is opened at its first booking. */
function entryOf({ holder, part }: Place): Entry {
  return { accountId: (findAccount(holder) ?? accounts.add({ ...holder, ...NOTHING })).id, part };
}

function findAccount(holder: Holder): Readonly<Account> | undefined {
  return accountsNamed(nameOf(holder))[0];
}

function nameOf({ kind, userId, channelCode }: Pick<Account, 'kind' | 'userId' | 'channelCode'>): string {
  return `${kind} ${userId ?? channelCode ?? ''}`;
}

function holderOf({ kind, userId = '', channelCode = '' }: Account): Holder {
  return kind === 'user' ? ofUser(userId) : kind === 'channel' ? ofChannel(channelCode) : { kind };
}
