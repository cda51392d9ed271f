import type { Maybe } from '@/basics/values';

// A number field holds a text, and an empty one is "not set", which differs from 0 for a stock. It is sent as null:
// a field that is left out may keep its former number.

export const textOf = (value: Maybe<number>) => String(value ?? '');

export const numberOf = (text: string) => (text ? Number(text) : null);
