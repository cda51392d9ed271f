import { isMobileNumber } from '@/basics/texts';
import { refuse, type Fields } from './operation';

const NO_FILTER = ['', 'null', 'undefined'];

/** A sent text, number or flag as text; anything else counts as empty. */
export function text(value: unknown, maxLength = 2000): string {
  const result = ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : '';
  return result.length > maxLength ? refuse('内容太长') : result;
}

/** The fields of a sent object; anything else has none. */
export function nested(value: unknown): Fields {
  return typeof value === 'object' ? { ...value } : {};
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

/** Whether a record's value passes a sent filter that may name several, joined by commas. */
export function matchesAny(sent: unknown, value: string): boolean {
  return filter(sent)?.split(',').includes(value) ?? true;
}

/** A sent whole number, refused with `msg` unless it lies in the range. */
export function wholeNumber(value: unknown, min: number, max: number, msg: string): number {
  const result = Number(text(value) || NaN);
  return Number.isInteger(result) && result >= min && result <= max ? result : refuse(msg);
}

/** A sent number of seconds; what is none counts as 0. */
export function seconds(value: unknown): number {
  return Math.min(Math.max(0, Number(text(value)) || 0), Number.MAX_SAFE_INTEGER);
}

/** A sent value that must be one of a few codes. */
export function oneOf<const Code extends string>(value: unknown, codes: readonly Code[]): Code {
  return codes.find((code) => code === text(value)) ?? refuse('参数不正确');
}

/** A sent text without the blanks around it, refused with `msg` unless its length lies in the range. */
export function sized(value: unknown, minLength: number, maxLength: number, msg: string): string {
  const result = text(value).trim();
  return result.length >= minLength && result.length <= maxLength ? result : refuse(msg);
}

/** A sent sum of yuan as fen, refused with `msg` unless it is whole fen from 0. */
export function wholeFen(value: unknown, msg: string): number {
  return /^\d{1,9}(\.\d{1,2}0*)?$/.test(text(value)) ? Math.round(Number(value) * 100) : refuse(msg);
}

/** Likewise, but 0 is refused too. */
export function positiveFen(value: unknown, msg: string): number {
  return wholeFen(value, msg) || refuse(msg);
}

export function mobileNumber(value: unknown): string {
  return isMobileNumber(text(value)) ? text(value) : refuse('请填写正确的手机号');
}

/** A sent address of a picture or another file, or empty. */
export function webAddress(value: unknown): string {
  return /^(https?:\/\/\S+)?$/.test(text(value)) ? text(value) : refuse('文件地址不正确');
}
