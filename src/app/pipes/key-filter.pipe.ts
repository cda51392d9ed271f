import { Pipe, type PipeTransform } from '@angular/core';
import { type Maybe, parseString } from '@/basics/values';

/** The items in which one of the fields ("title|description") contains the search text, in either case. */
@Pipe({ name: 'keyFilter' })
export class KeyFilterPipe implements PipeTransform {
  transform<T>(items: readonly T[], fields: string, search: Maybe<string>): readonly T[];
  transform<T>(items: Maybe<readonly T[]>, fields: string, search: Maybe<string>): Maybe<readonly T[]>;
  transform<T>(items: Maybe<readonly T[]>, fields: string, search: Maybe<string>): Maybe<readonly T[]> {
    if (!items || !fields || !search) return items;
    const names = fields.split('|') as (keyof T)[];
    const wanted = search.toLowerCase();
    return items.filter((item) => names.some((name) => parseString(item[name]).toLowerCase().includes(wanted)));
  }
}
