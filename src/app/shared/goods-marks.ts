import { Injectable, inject, signal } from '@angular/core';
import type { GoodsInfo } from '@/records/goods';
import { GlobalData } from '@/services/core/global-data';

const COUNTERS = ['goodjob', 'favorites', 'share'] as const;

export type Counter = (typeof COUNTERS)[number];
export type Mark = Exclude<Counter, 'share'>;

/** The latest word on who likes, keeps and shares which goods. A tap on one screen shows on those beneath it, too. */
@Injectable({ providedIn: 'root' })
export class GoodsMarks {
  private readonly user = inject(GlobalData).userProfile;
  private readonly counts = signal<Record<string, number>>({});
  private readonly own = signal<Record<string, boolean>>({});

  /** Takes over the counts of goods that the server has just sent. */
  note(list: readonly GoodsInfo[]): void {
    const sent = list.flatMap((goods) => COUNTERS.map((counter) => [`${counter} ${goods.id}`, goods[counter] || 0]));
    this.counts.update((others) => ({ ...others, ...Object.fromEntries(sent) }));
  }

  countOf(goods: GoodsInfo, counter: Counter): number {
    return this.counts()[`${counter} ${goods.id}`] ?? (goods[counter] || 0);
  }

  /** Adds what the server has just counted, unless a list has brought another number than `former` meanwhile. */
  count(goods: GoodsInfo, counter: Counter, former: number, step: 1 | -1): void {
    if (this.countOf(goods, counter) !== former) return;
    this.counts.update((others) => ({ ...others, [`${counter} ${goods.id}`]: Math.max(0, former + step) }));
  }

  /** Whether the mark is the user's own. */
  has(goodsId: string, mark: Mark): boolean {
    return this.own()[this.ownKey(goodsId, mark)] === true;
  }

  set(goodsIds: readonly string[], mark: Mark, isSet: (goodsId: string) => boolean): void {
    const marks = goodsIds.map((id) => [this.ownKey(id, mark), isSet(id)]);
    this.own.update((others) => ({ ...others, ...Object.fromEntries(marks) }));
  }

  /** Another user may log in meanwhile. */
  private ownKey(goodsId: string, mark: Mark): string {
    return `${this.user().userId} ${mark} ${goodsId}`;
  }
}
