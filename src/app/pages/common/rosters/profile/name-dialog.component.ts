/*
 * Takes the `NameEdit` that it works on from its parent and holds no draft itself. Typing,
 * checking, saving and closing are that object's work, so the profile can show the same draft
 * while the dialog is open.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircleOutline } from 'ionicons/icons';
import { BackDirective } from '@/shared/screen/back.directive';
import { TextModelDirective } from '@/shared/text-model.directive';
import type { NameEdit } from './name-edit';

/** The form for one's own name and description. */
@Component({
  selector: 'app-name-dialog',
  imports: [BackDirective, IonIcon, TextModelDirective],
  templateUrl: './name-dialog.component.html',
  styles: `
    .field {
      margin-top: var(--velko-space-2);

      span {
        color: var(--velko-text-2);
      }
    }
  `,
})
export class NameDialogComponent {
  readonly edit = input.required<NameEdit>();

  protected readonly closeCircleOutline = closeCircleOutline;
}
