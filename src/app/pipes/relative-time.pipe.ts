import { DestroyRef, Injectable, Pipe, inject, signal, type PipeTransform } from '@angular/core';
import { type DateValue, toDate } from '@/basics/dates';
import type { Maybe } from '@/basics/values';

const DAY = 86_400_000;
const UNITS: [Intl.RelativeTimeFormatUnit, number][] = [
  ['year', 365 * DAY],
  ['month', (365 * DAY) / 12],
  ['day', DAY],
  ['hour', 3_600_000],
  ['minute', 60_000],
];
const WORDING = new Intl.RelativeTimeFormat('zh-CN');

/** Counts the minutes while any age is shown, which has those redrawn although nobody touches the screen. */
@Injectable({ providedIn: 'root' })
class Minutes {
  readonly count = signal(0);
  private shown = 0;
  private timer?: ReturnType<typeof setInterval>;

  begin(): void {
    if (!this.shown++) this.timer = setInterval(() => this.count.update((count) => count + 1), 60_000);
  }

  end(): void {
    if (!--this.shown) clearInterval(this.timer);
  }
}

/** How far a time is from now, in the largest unit that fits: "5分钟前", "2天后", and "刚刚" below a minute. */
@Pipe({ name: 'relativeTime', pure: false })
export class RelativeTimePipe implements PipeTransform {
  private readonly minutes = inject(Minutes);

  constructor() {
    this.minutes.begin();
    inject(DestroyRef).onDestroy(() => this.minutes.end());
  }

  transform(value: Maybe<DateValue>): string {
    this.minutes.count();
    const distance = toDate(value || NaN).getTime() - Date.now();
    if (Number.isNaN(distance)) return '';
    const fitting = UNITS.find(([, length]) => Math.abs(distance) >= length);
    if (!fitting) return '刚刚';
    const [unit, length] = fitting;
    return WORDING.format(Math.trunc(distance / length), unit);
  }
}
