import type { Maybe } from './values';

// A number field holds a text: browsers hide from the page what they can't read in a field of their own for numbers.

export const textOf = (value: Maybe<number>) => String(value ?? '');

/**
 * The number that a field says. An empty one is "not set", which differs from 0 for a stock, and is sent as null: a
 * field that is left out may keep its former number. What is no number gives NaN, of which the user has to hear.
 */
export function numberOf(text: string): number | null {
  // A Chinese keyboard types wide digits, and its own full stop.
  const typed = text.normalize('NFKC').replace('。', '.').trim();
  if (!typed) return null;
  return /^(\d+\.?\d*|\.\d+)$/.test(typed) ? Number(typed) : NaN;
}
