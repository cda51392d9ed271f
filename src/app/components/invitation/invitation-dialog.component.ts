import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircleOutline } from 'ionicons/icons';
import type { Maybe } from '@/basics/values';
import { QrCodeComponent } from '@/components/qr-code/qr-code.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { BackDirective } from '@/shared/screen/back.directive';
import type { Invitation } from '@/shared/user/invitation';

/** The user's invitation as a card to be scanned. It stands after `ion-content`, inside an `@if`. */
@Component({
  selector: 'app-invitation-dialog',
  imports: [BackDirective, DefaultAvatarPipe, IonIcon, LoadStateComponent, QrCodeComponent],
  templateUrl: './invitation-dialog.component.html',
  styleUrl: './invitation-dialog.component.scss',
})
export class InvitationDialogComponent {
  readonly invitation = input.required<Invitation>();
  readonly name = input.required<Maybe<string>>();
  readonly avatar = input.required<Maybe<string>>();
  /** The lines under the app's name. */
  readonly slogan = input.required<string[]>();
  readonly closed = output();

  protected readonly closeIcon = closeCircleOutline;
}
