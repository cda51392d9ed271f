import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmarkCircle, ellipseOutline, trashOutline } from 'ionicons/icons';
import type { UserAddress } from '@/records/user';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { onScreen } from '@/shared/screen/on-screen';
import { AddressBook } from './address-book';
import { AddressFormComponent } from './address-form.component';

/** The address book, from which one address is chosen. Its host puts it into a box, and closes that on `selected`. */
@Component({
  selector: 'address',
  imports: [AddressFormComponent, IonButton, IonIcon, LoadStateComponent, NoDataComponent],
  templateUrl: './address.component.html',
  styleUrl: './address.component.scss',
})
export class AddressComponent {
  /** The host's own, where it follows the changes. */
  readonly book = input(new AddressBook());
  readonly selected = output<UserAddress>();

  protected readonly icons = { checkmarkCircle, ellipseOutline, trashOutline };

  constructor() {
    onScreen({ shown: () => this.book().read.reload() });
  }
}
