import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addOutline } from 'ionicons/icons';
import type { ChannelRow } from '../workspace';

/** The user's channels under the chosen label. */
@Component({
  selector: 'app-channel-box',
  imports: [IonIcon],
  templateUrl: './channel-box.component.html',
  styleUrl: './channel-box.component.scss',
})
export class ChannelBoxComponent {
  readonly rows = input.required<ChannelRow[]>();
  readonly mayAdd = input.required<boolean>();
  readonly add = output();

  protected readonly addIcon = addOutline;
}
