import { looselyEqual, type Maybe } from './values';

// Everything here compares loosely (12 finds "12") and leaves the given list as it is.

type List<T> = Maybe<readonly T[]>;

/** A field of the items, or none for a list of plain values. */
type Field<T> = Maybe<keyof T | ''>;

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
function deleteArrData<T>(list: List<T>, value: unknown): T[] {
  return list?.filter((item) => !looselyEqual(item, value)) ?? [];
}
