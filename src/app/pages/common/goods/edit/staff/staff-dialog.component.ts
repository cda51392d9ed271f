import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmarkCircle, closeCircleOutline, ellipseOutline, searchOutline } from 'ionicons/icons';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { BackDirective } from '@/shared/screen/back.directive';
import type { Staff } from './staff';

/** Finds somebody by mobile number and adds them to the staff. */
@Component({
  selector: 'app-staff-dialog',
  imports: [BackDirective, DefaultAvatarPipe, IonIcon, LoadStateComponent],
  templateUrl: './staff-dialog.component.html',
  styles: `
    .row {
      border: 0;
      margin-top: var(--velko-space-2);

      > ion-icon {
        color: var(--velko-theme-ink);
        font-size: 24px;
      }
    }
  `,
})
export class StaffDialogComponent {
  readonly staff = input.required<Staff>();

  protected readonly icons = { checkmarkCircle, closeCircleOutline, ellipseOutline, searchOutline };

  protected close(): void {
    this.staff().isSearchOpen.set(false);
  }
}
