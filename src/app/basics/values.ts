/** A value that may be missing: the server's null, or a field that a record lacks. */
export type Maybe<T> = T | null | undefined;

/** A record of which any part may be missing. */
export type Incomplete<T> = { [Field in keyof T]?: Maybe<T[Field]> };

/** What a form begins with: the fields of `blank` as a record has them, and as they are there where it lacks one. */
export function entriesOf<Form extends object>(record: Maybe<Incomplete<Form>>, blank: Form): Form {
  const fields = Object.keys(blank) as (keyof Form)[];
  return Object.fromEntries(fields.map((field) => [field, record?.[field] ?? blank[field]])) as Form;
}

/** Whether a value is missing or the empty text; 0 and false are values. */
export function isEmpty(value: unknown): value is Maybe<''> {
  return value === null || value === undefined || value === '';
}

/** Equality across kinds: the same id is a number in a server row and a text in a push or a query. */
export function looselyEqual(a: unknown, b: unknown): boolean {
  if (typeof a === typeof b) return a === b;
  if (a === null || a === undefined) return b === null || b === undefined;
  return asNumber(a) === asNumber(b);
}

function asNumber(value: unknown): number {
  if (typeof value === 'string') return /^\s*0[box]/i.test(value) ? NaN : Number(value);
  return typeof value === 'number' || typeof value === 'boolean' ? Number(value) : NaN;
}

/** The number that a value begins with: 0 for an empty value, NaN when it begins with none. */
export function parseFloat(value: unknown): number {
  return isEmpty(value) ? 0 : Number.parseFloat(String(value));
}

/** A value as text, the empty text for a missing one. */
export function parseString(value: unknown): string {
  return String(value ?? '');
}

/** A value rounded to two decimals, 0 when it is no number. */
export function toDecimal(value: unknown): number {
  return Math.round(parseFloat(value) * 100) / 100 || 0;
}

/** What a JSON text holds, null for a blank or unreadable one. Data that is parsed already passes through. */
export function stringToJson<T = unknown>(value: Maybe<string | T>): T | null {
  if (!value) return null;
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value) as T;
  } catch {
    return null;
  }
}

/** The object that a JSON text holds. Plain text gives the fallback, also when it reads `666`, `null` or `[]`. */
export function jsonObject<T extends object, Fallback = T>(text: Maybe<string>, fallback: Fallback): T | Fallback {
  const value = stringToJson(text);
  return isRecord(value) ? (value as T) : fallback;
}

/** The objects in the list that a JSON text holds; none for any other text. */
export function jsonList<T extends object>(text: Maybe<string>): T[] {
  const value = stringToJson(text);
  return Array.isArray(value) ? (value.filter(isRecord) as T[]) : [];
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A code's name in a table, or `otherName` for a code that the table lacks. */
export function nameOf(names: Readonly<Record<string, string>>, code: unknown, otherName: string): string {
  return typeof code === 'string' && Object.hasOwn(names, code) ? names[code] : otherName;
}
