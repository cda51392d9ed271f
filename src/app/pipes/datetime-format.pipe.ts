import { Pipe, type PipeTransform } from '@angular/core';
import { dateFormat, type DateValue, toDate } from '@/basics/dates';
import type { Maybe } from '@/basics/values';

/** A date in a pattern of `dateFormat`; nothing for a missing or unreadable one. */
@Pipe({ name: 'datetimeFormat' })
export class DatetimeFormatPipe implements PipeTransform {
  transform(value: Maybe<DateValue>, pattern?: string): string {
    const date = toDate(value ?? NaN);
    return Number.isNaN(date.getTime()) ? '' : dateFormat(date, pattern || undefined);
  }
}
