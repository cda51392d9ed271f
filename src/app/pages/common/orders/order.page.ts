import { Component, ElementRef, effect, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeOutline, searchOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import { OWN_CHOICES } from '@/services/core/own-choices';
import { readStored, store } from '@/services/core/storage';
import type { Side } from './actions/order-actions';
import { OrderList } from './list/order-list';
import { OrderListComponent } from './list/order-list.component';

const SIDES: Record<Side, string> = { bought: '我买', sold: '我卖' };
const SHORTEST_SEARCH = 2;

/** The orders that the user has placed, and those that others have placed with them. */
@Component({
  selector: 'phone-order',
  imports: [IonIcon, OrderListComponent, PageHeaderComponent, TextTabsComponent],
  templateUrl: './order.page.html',
  styles: `
    .menu.search-field {
      width: min(100% - 2 * var(--velko-touch), var(--velko-column));
      min-height: 36px;
      padding-right: var(--velko-space-3);
    }
  `,
})
export default class OrderPage {
  protected readonly bought = new OrderList('bought');
  protected readonly sold = new OrderList('sold');

  private readonly searchField = viewChild<ElementRef<HTMLInputElement>>('searchField');

  protected readonly model = signal<Side>(readStored(OWN_CHOICES.orderSide) === 'sold' ? 'sold' : 'bought');
  /** Most users sell nothing, so that list is built only once it is asked for. */
  protected readonly showSold = signal(this.model() === 'sold');
  protected readonly showSearch = signal(false);
  protected readonly searchKey = signal<string | undefined>(undefined);

  protected readonly sides = SIDES;
  protected readonly icons = { closeOutline, searchOutline };

  constructor() {
    effect(() => this.searchField()?.nativeElement.focus());
  }

  protected setModel(side: Side): void {
    this.model.set(side);
    store(OWN_CHOICES.orderSide, side);
    if (side === 'sold') this.showSold.set(true);
  }

  protected handleInput(event: Event, text: string): void {
    // The letters that an input method is still turning into characters are not what the user looks for.
    if (event instanceof InputEvent && event.isComposing) return;
    if (text.length >= SHORTEST_SEARCH) this.searchKey.set(text);
  }

  protected openOrCloseSearch(): void {
    this.showSearch.update((isOpen) => !isOpen);
    if (!this.showSearch()) this.searchKey.set('');
  }
}
