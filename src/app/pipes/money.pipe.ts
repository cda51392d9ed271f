import { Pipe, type PipeTransform } from '@angular/core';
import type { Maybe } from '@/basics/values';
import { moneyText } from '@/records/finance';

/** A sum with both its decimals, and nothing for one that isn't known. */
@Pipe({ name: 'money' })
export class MoneyPipe implements PipeTransform {
  transform(amount: Maybe<number>): string {
    return amount == null ? '' : moneyText(amount);
  }
}
