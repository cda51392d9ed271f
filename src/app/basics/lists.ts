import { looselyEqual, type Maybe } from './values';

// Everything here compares loosely (12 finds "12") and leaves the given list as it is.

type List<T> = Maybe<readonly T[]>;

/** A field of the items, or none for a list of plain values. */
type Field<T> = Maybe<keyof T | ''>;

/** The first item whose field (without a field: the item itself) equals the value. */
export function getObjectWithFieldValue<T>(list: List<T>, field: Field<T>, value: unknown): T | null {
  return list?.find((item) => looselyEqual(field ? item?.[field] : item, value)) ?? null;
}

/** The item at a position, which may be given as text. */
export function getObjectWithIndex<T>(list: List<T>, index: Maybe<number | string>): T | null {
  return list?.find((_, position) => looselyEqual(position, index)) ?? null;
}

/** The field `result` of the last item that agrees with the record in `field`. */
export function checkExistValue<T, F extends keyof T, R extends keyof T>(
  list: List<T>,
  record: Maybe<Partial<Record<F, unknown>>>,
  field: F,
  result: R,
): T[R] | null {
  if (!record || !field) return null;
  return list?.findLast((item) => looselyEqual(item[field], record[field]))?.[result] ?? null;
}

/** Whether the list holds the value; null when there is no list or no value to ask for. */
export function isExistValue(list: List<unknown>, value: unknown): boolean | null {
  return list && value ? list.some((item) => looselyEqual(item, value)) : null;
}

/** A new list with the record in place of every item that agrees with it in `field`, or else at the end. */
export function updateJsonArrData<T>(list: List<T>, field: keyof T, record: T): T[] {
  const items = list ?? [];
  const agrees = (item: T) => looselyEqual(item[field], record[field]);
  return items.some(agrees) ? items.map((item) => (agrees(item) ? record : item)) : [...items, record];
}

/** A new list without the items that equal the value, or whose field does. */
export function deleteJsonArrData<T>(list: List<T>, field: Field<T>, value: unknown): T[] {
  return deleteArrData(list, value).filter((item) => !field || !looselyEqual(item?.[field], value));
}

/** A new list without the items that equal the value. */
export function deleteArrData<T>(list: List<T>, value: unknown): T[] {
  return list?.filter((item) => !looselyEqual(item, value)) ?? [];
}
