import { inject, linkedSignal, signal } from '@angular/core';
import { firstValueFrom, tap } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { MallOrder, OrderQuery, OrderSide, OrderStatus } from '@/records/mall';
import { MallService } from '@/services/api/mall.service';
import { Utils } from '@/services/utils/utils';
import { PagedList } from '@/shared/lists/paged-list';
import { Reading, type Readable } from '@/shared/reading';
import type { OrderAction, Side } from '../actions/order-actions';
import type { OrderShower } from '../actions/order-desk';

/** Empty for all orders. */
export type Tab = OrderQuery['status'];

const PAGE_SIZE = 10;

/**
 * The orders of one side under the chosen tab, and how many there are in each status. It stands as those counts do:
 * until they have chosen the first tab there is nothing else to show.
 */
export class OrderList implements OrderShower, Readable {
  private readonly mall = inject(MallService);
  private readonly utils = inject(Utils);
  private readonly counting = new Reading(() => this.mall.groupCount(this.sideQuery));
  private readonly counts = linkedSignal<Record<string, number | undefined>>(() =>
    Object.fromEntries((this.counting.value() ?? []).map(({ status, total }) => [status, total])),
  );
  private title = '';

  readonly status = this.counting.status;
  readonly error = this.counting.error;
  /** Unset until the user or the counts have chosen one. */
  readonly tab = signal<Tab | undefined>(undefined);
  readonly orders = new PagedList<MallOrder>(
    (query) =>
      this.mall
        .myOrder({ ...query, ...this.sideQuery, title: this.title, status: this.tab() ?? '' })
        .pipe(tap((answer) => isOk(answer) || this.utils.showToast(answer.msg))),
    { pageSize: PAGE_SIZE },
  );

  constructor(readonly side: Side) {}

  private get sideQuery(): OrderSide {
    return this.side === 'sold' ? { salesman: 'yes' } : {};
  }

  badgeOf(tab: Tab): number {
    return tab.split(',').reduce((sum, status) => sum + (this.counts()[status] ?? 0), 0);
  }

  /** The server names the most urgent status first, and that chooses the first tab. */
  async reload(): Promise<void> {
    if (this.tab() !== undefined) this.orders.reload();
    const counts = await this.counting.reload();
    if (counts && this.tab() === undefined) this.setStatus(tabOf(counts.at(0)?.status));
  }

  setStatus(tab: Tab): void {
    this.tab.set(tab);
    this.orders.reset();
  }

  /** The badges go on counting all orders. */
  search(title: string): void {
    this.title = title;
    this.orders.reset();
  }

  /** The card stays under a tab that it no longer belongs to, so that the user sees what has become of it. */
  changed(id: string, changes: Partial<MallOrder>, moves: OrderAction['moves'] = {}): void {
    this.orders.change((order) => order.id === id, changes);
    for (const [status, step] of Object.entries(moves))
      this.counts.update((counts) => ({ ...counts, [status]: Math.max(0, (counts[status] ?? 0) + step) }));
  }

  deleted(id: string): void {
    this.orders.remove((order) => order.id === id);
  }

  /** Reads the order alone, so that its card stays as well. */
  async outdated(id: string): Promise<MallOrder | undefined> {
    void this.counting.reload();
    const answer = await firstValueFrom(this.mall.getOrderInfo({ id }));
    if (!isOk(answer)) return undefined;
    this.orders.change((order) => order.id === id, answer.data);
    return answer.data;
  }
}

function tabOf(status: OrderStatus | undefined): Tab {
  return status === '6' || status === '7' ? '6,7' : (status ?? '');
}
