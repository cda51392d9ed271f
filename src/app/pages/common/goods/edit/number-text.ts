import type { Maybe } from '@/basics/values';

// A number field holds a text, and an empty one is "not set", which differs from 0 for a stock. It is sent as null:
// a field that is left out may keep its former number.

export const textOf = (value: Maybe<number>) => String(value ?? '');

export const numberOf = (text: string) => (text.trim() ? Number(text) : null);

/** Whether one of them holds something else, which would be sent as "not set". */
export const hasNonNumber = (texts: string[]) => texts.some((text) => Number.isNaN(Number(text)));
