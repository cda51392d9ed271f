import { refuse } from './operation';

const NO_FILTER = ['', 'null', 'undefined'];

/** A sent text, number or flag as text; anything else counts as empty. */
export function text(value: unknown, maxLength = 2000): string {
  const result = ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : '';
  return result.length > maxLength ? refuse('内容太长') : result;
}

/** A sent filter value, or undefined where clients mean "no filter". */
export function filter(value: unknown): string | undefined {
  const result = text(value);
  return NO_FILTER.includes(result) ? undefined : result;
}

/** Whether a record's value passes a sent filter. */
export function matches(sent: unknown, value: string): boolean {
  return (filter(sent) ?? value) === value;
}

/** A sent value that must be one of a few codes. */
export function oneOf<const Code extends string>(value: unknown, codes: readonly Code[]): Code {
  return codes.find((code) => code === text(value)) ?? refuse('参数不正确');
}
