import { Component, input, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { add, closeCircleOutline, locationOutline, remove } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import type { UserAddress } from '@/records/user';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { PaymentCheckComponent } from '@/shared/payment-check.component';
import { BackDirective } from '@/shared/screen/back.directive';
import { AddressComponent } from '../address/address.component';
import { SheetComponent } from '../sheet/sheet.component';
import type { Checkout } from './checkout';

/** Where the buyer says how many pieces go where, and pays. */
@Component({
  selector: 'app-order-sheet',
  imports: [
    AddressComponent,
    BackDirective,
    DefaultPicPipe,
    IonButton,
    IonIcon,
    IonSpinner,
    LoadStateComponent,
    PaymentCheckComponent,
    SheetComponent,
  ],
  templateUrl: './order-sheet.component.html',
  styleUrl: './order-sheet.component.scss',
})
export class OrderSheetComponent {
  readonly checkout = input.required<Checkout>();
  readonly pay = output();
  readonly closed = output();

  protected readonly showAddress = signal(false);
  protected readonly icons = { add, closeCircleOutline, locationOutline, remove };

  protected selectAddress({ id }: UserAddress): void {
    this.checkout().addressId.set(id);
    this.showAddress.set(false);
  }
}
