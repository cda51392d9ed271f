import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { headsetOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { PageLinks } from '@/services/core/page-link';
import { PageExit } from '@/shared/screen/page-exit';
import { OrderDetailComponent } from './order-detail.component';

/** One order under the name of its state, with the way to its chat. */
@Component({
  selector: 'app-order-detail',
  imports: [IonIcon, OrderDetailComponent, PageHeaderComponent],
  template: `
    <app-page-header [heading]="panel.stateName() ?? '订单详情'">
      @if (panel.currentOrder()) {
        <button type="button" class="icon-button" [attr.aria-label]="chatName()" (click)="openChat()">
          <ion-icon [icon]="chatIcon" aria-hidden="true" />
        </button>
      }
    </app-page-header>
    <order-detail #panel [orderId]="data().id" [salesman]="data().salesman" (deleted)="exit.leave()" />
  `,
})
export default class OrderDetailPage {
  private readonly links = inject(PageLinks);
  protected readonly exit = new PageExit();

  readonly data = input<{ id?: string; salesman?: string }>({});

  protected readonly chatName = computed(() => (this.data().salesman ? '联系买家' : '联系客服'));
  protected readonly chatIcon = headsetOutline;

  protected openChat(): void {
    void this.links.go('chat', { orderId: this.data().id });
  }
}
