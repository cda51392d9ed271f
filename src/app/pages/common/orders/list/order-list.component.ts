import { Component, effect, inject, input, untracked } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { albumsOutline, busOutline, cardOutline, chatbubbleOutline, cutOutline, shuffleOutline } from 'ionicons/icons';
import { OrderCardComponent } from '@/components/order-card/order-card.component';
import type { MallOrder } from '@/records/mall';
import { PageLinks } from '@/services/core/page-link';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { RefresherComponent } from '@/shared/lists/refresher.component';
import { onScreen } from '@/shared/screen/on-screen';
import { OrderDesk } from '../actions/order-desk';
import { OrderMenuComponent } from '../actions/order-menu.component';
import { OrderSheetsComponent } from '../actions/order-sheets.component';
import type { OrderList, Tab } from './order-list';

/** Cancelled orders have no tab of their own. */
const TABS: { code: Tab; text: string; icon: string }[] = [
  { code: '', text: '全部', icon: albumsOutline },
  { code: '1', text: '待付款', icon: cardOutline },
  { code: '2', text: '待发货', icon: busOutline },
  { code: '3', text: '待收货', icon: cutOutline },
  { code: '4', text: '待评价', icon: chatbubbleOutline },
  { code: '6,7', text: '退款/售后', icon: shuffleOutline },
];

/** The tabs and cards of the bought or the sold orders. While the other side is shown it keeps all that it has. */
@Component({
  selector: 'app-order-list',
  imports: [
    IonContent,
    IonIcon,
    ListEndComponent,
    LoadStateComponent,
    OrderCardComponent,
    OrderMenuComponent,
    OrderSheetsComponent,
    RefresherComponent,
  ],
  templateUrl: './order-list.component.html',
  styleUrl: './order-list.component.scss',
})
export class OrderListComponent {
  private readonly links = inject(PageLinks);
  protected readonly desk = new OrderDesk({
    changed: (...change) => this.list().changed(...change),
    deleted: (id) => this.list().deleted(id),
    outdated: (id) => this.list().outdated(id),
  });

  readonly list = input.required<OrderList>();
  readonly isShown = input.required<boolean>();
  /** Unset until the user has searched. */
  readonly searchKey = input<string>();

  protected readonly tabs = TABS;

  constructor() {
    onScreen({
      shown: () => this.list().tab() ?? this.list().reload(),
      changed: () => this.list().reload(),
    });
    effect(() => {
      const key = this.searchKey();
      if (key !== undefined) untracked(() => this.list().search(key));
    });
  }

  protected openDetail({ id }: MallOrder): void {
    void this.links.go('orderDetail', { id, salesman: this.list().side === 'sold' ? 'true' : undefined });
  }
}
