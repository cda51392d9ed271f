import { type Maybe, parseFloat } from './values';

/** A date, milliseconds since the epoch, or a date-time text. */
export type DateValue = Date | number | string;

const SERVER_TIME = /^(\d{4}-\d\d-\d\d)(?: (\d\d:\d\d(?::\d\d)?))?$/;

/** Reads a date; the server's "yyyy-MM-dd HH:mm:ss" and a bare day are local time. Unreadable text gives an invalid date. */
export function toDate(value: DateValue): Date {
  const parts = typeof value === 'string' && SERVER_TIME.exec(value);
  // Only the form with "T" is local time in every browser: some refuse the space, and all read a bare day as UTC.
  return new Date(parts ? `${parts[1]}T${parts[2] ?? '00:00'}` : value);
}

/** Writes a date in local time. Tokens: yyyy yy, MM M, dd d, HH H, hh h (0 to 12), mm m, ss s, fff. */
export function dateFormat(date: Date, pattern = 'yyyy-MM-dd'): string {
  const year = String(date.getFullYear());
  const hour = date.getHours();
  const padded = (value: number) => (token: string) => String(value).padStart(token.length, '0');
  return pattern
    .replace(/y{3,4}/gi, year)
    .replace(/yy?/gi, year.slice(2))
    .replace(/MM?/g, padded(date.getMonth() + 1))
    .replace(/dd?/gi, padded(date.getDate()))
    .replace(/HH?/g, padded(hour))
    .replace(/hh?/g, padded(hour > 12 ? hour - 12 : hour))
    .replace(/mm?/g, padded(date.getMinutes()))
    .replace(/ss?/gi, padded(date.getSeconds()))
    .replace(/fff/gi, String(date.getMilliseconds()));
}

/** A duration such as "1小时1分0秒". A unit carries over only beyond 60, so a full hour reads "60分0秒". */
export function formatSeconds(value: Maybe<number | string>): string {
  const total = Math.abs(Math.trunc(parseFloat(value)));
  if (!value || Number.isNaN(total)) return '';
  const carry = (count: number) => (count > 60 ? [Math.floor(count / 60), count % 60] : [0, count]);
  const [allMinutes, seconds] = carry(total);
  const [hours, minutes] = carry(allMinutes);
  return `${hours ? hours + '小时' : ''}${minutes ? minutes + '分' : ''}${seconds}秒`;
}
