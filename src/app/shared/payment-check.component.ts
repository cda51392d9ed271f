import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { OneAtATime } from './one-at-a-time';
import type { Payment } from './payment';

/** Stands around the button that pays. Once a payment app owes an answer, a check by hand takes that one's place. */
@Component({
  selector: 'app-payment-check',
  imports: [IonButton],
  template: `
    @if (of().awaitsCheck()) {
      <ion-button expand="block" [disabled]="checking.busy()" (click)="check()">查询到账</ion-button>
    } @else {
      <ng-content />
    }
  `,
  styles: `
    :host {
      display: block;
      flex: auto;
    }
  `,
})
export class PaymentCheckComponent {
  readonly of = input.required<Payment>();

  protected readonly checking = new OneAtATime();

  protected check(): void {
    void this.checking.run(() => this.of().checkPay());
  }
}
