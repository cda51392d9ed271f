import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addOutline, removeOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { GlobalData } from '@/services/core/global-data';
import type { Staff } from './staff';

/** The user and the staff of a goods in one line, behind the tile that adds somebody. */
@Component({
  selector: 'app-staff-row',
  imports: [DefaultAvatarPipe, IonIcon],
  templateUrl: './staff-row.component.html',
  styleUrl: './staff-row.component.scss',
})
export class StaffRowComponent {
  protected readonly user = inject(GlobalData).userProfile;

  readonly staff = input.required<Staff>();

  protected readonly icons = { addOutline, removeOutline };
}
