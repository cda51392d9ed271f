import type { Maybe } from './values';

const ID_ALPHABET = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz';
const MOBILE_NUMBER = /^1(3\d|4[014-9]|5[0-35-9]|6[2567]|7[0-8]|8\d|9[0-35-9])\d{8}$/;

/** A random name of `length` characters out of the first `radix` digits and letters. Not for secrets. */
export function getUuid(length: number, radix = ID_ALPHABET.length): string {
  return Array.from({ length }, () => ID_ALPHABET[Math.floor(Math.random() * radix)]).join('');
}

/** The pieces between the separators. A missing or empty text has none. */
export function split(text: Maybe<string>, separator: string): string[] {
  return text ? text.split(separator) : [];
}

/** One variable of an address or a query: null when it is not there, undefined when it has no "=". */
export function getQueryVariable(query: string, name: string): Maybe<string> {
  const pair = decoded(query.slice(query.indexOf('?') + 1))
    .split('&')
    .map((text) => text.split('='))
    .find(([key]) => key === name);
  return pair ? pair[1] : null;
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** The ending of a file name in lower case, with its dot: ".jpg". */
export function getFileSuffix(fileName: string): string {
  return '.' + fileName.slice(fileName.lastIndexOf('.') + 1).toLowerCase();
}

/**
 * What to search for when this stands in a search field and `last` was searched for: empty for everything, undefined if
 * the hits stay. One character would match too much to be worth a search.
 */
export function nextSearch(typed: string, last: string): string | undefined {
  if ([...typed].length !== 1) return typed;
  // What an input method's letters have found, mostly nothing, says nothing about the character that they became.
  return !last || last.includes(typed) ? undefined : '';
}

/** The number in what a user types or pastes: a contact card has the country code in it, gaps and invisible marks. */
export function plainMobile(text: string): string {
  // A Chinese keyboard may write wide digits.
  const digits = text.normalize('NFKC').replace(/\D/g, '');
  return digits.replace(/^(00)?86/, '');
}

/** Whether the value is exactly a mainland mobile number. */
export function isMobileNumber(value: Maybe<string | number>): boolean {
  return MOBILE_NUMBER.test(String(value));
}
