import { isMobileNumber } from '@/basics/texts';
import { CALLER_MARK } from '@/records/room-name';
import { Expiring } from '../frame/expiring';
import { Limit } from '../frame/limit';
import type { Names } from '../frame/operation';
import { HOUR } from '../frame/time';
import { knows } from './acquaintances';
import { userKnownAs, users } from './users';

const MOST_WRONG_NUMBERS = 20;

/** The fields that may name people. */
const FIELD = String.raw`ids?|uid|to|touid|\w*Id`;
const IS_FIELD = new RegExp(`^(?:${FIELD})$`);
const FIELD_IN_JSON = new RegExp(String.raw`("(?:${FIELD})"\s*:\s*")([^"\\]+)`, 'g');
/** A field holds one id, or several joined by commas, or the name of a room with a caller's id in it. */
const EACH_ID = new RegExp(`[^,${CALLER_MARK}][^,]*`, 'g');

const wrongNumbers = new Limit(MOST_WRONG_NUMBERS, HOUR, '查找的账号过多');
/** Those that were counted, each as "user>number": an open page may ask for the same ones again and again. */
const counted = new Expiring<true>(HOUR);

/**
 * How a client names people. An id is a mobile number, and many users are children: whoever hasn't met them reads a
 * stand-in, and sends it back.
 */
export class ClientNames implements Names {
  private readonly sent = new Map<string, string>();

  constructor(private readonly userId: string) {}

  /** Puts the real ids into a sent field. `JSON.parse` calls it for each. */
  readonly read = (field: string, value: unknown): unknown => {
    if (!this.userId || !IS_FIELD.test(field)) return value;
    if (typeof value === 'number') this.meant(String(value));
    return typeof value === 'string' ? this.meant(value) : value;
  };

  readAll<Sent extends Record<string, string>>(fields: Sent): Sent {
    return JSON.parse(JSON.stringify(fields), this.read);
  }

  meant(names: string): string {
    return names.replace(EACH_ID, (name) => {
      refuseTrying(this.userId, name.trim());
      const id = userKnownAs(name)?.id ?? name;
      this.sent.set(id, name);
      return id;
    });
  }

  sentAs(userId: string): string {
    return this.sent.get(userId) ?? userId;
  }

  /** The JSON text of an answer without the real ids. Whom the client has named itself goes on by that name. */
  write(answer: object, readerId = this.userId): string {
    const rename = this.renamerFor(readerId);
    // Not by `rewrite`, which searches through all texts, and an explanation is one of megabytes.
    return JSON.stringify(answer, (field, value) =>
      typeof value === 'string' && IS_FIELD.test(field) ? rename(value) : value,
    );
  }

  /** Likewise takes them out of a message that stays as it was written. */
  rewrite(json: string): string {
    const rename = this.renamerFor(this.userId);
    return json.replace(FIELD_IN_JSON, (_, start: string, ids: string) => start + rename(ids));
  }

  private renamerFor(readerId: string): (ids: string) => string {
    const names = new Map([...this.sent, [readerId, readerId]]);
    const nameOf = (id: string) => {
      if (!names.has(id)) names.set(id, nameFor(readerId, id));
      return names.get(id)!;
    };
    return (ids) => ids.replace(EACH_ID, nameOf);
  }
}

/** By which id a user knows another. */
export function nameFor(userId: string, otherId: string): string {
  const other = users.get(otherId);
  return !other || knows(userId, otherId) ? otherId : other.standIn;
}

/** A message as this receiver reads it. */
export function messageFor<Message extends object>(userId: string, message: Message): Message {
  return JSON.parse(new ClientNames(userId).write(message));
}

/** After many numbers that lead nowhere, a user hears of no other but those of people they have met. */
function refuseTrying(userId: string, name: string): void {
  if (!isMobileNumber(name) || knows(userId, name)) return;
  const key = `${userId}>${name}`;
  if (counted.get(key)) return;
  wrongNumbers.check(userId);
  if (users.get(name)) return;
  counted.set(key, true);
  wrongNumbers.count(userId);
}
