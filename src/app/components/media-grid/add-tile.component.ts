import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addOutline } from 'ionicons/icons';

/** A dashed square that takes a file. Its content says which, and its place how wide it is. */
@Component({
  selector: 'app-add-tile',
  imports: [IonIcon],
  template: `
    <ion-icon [icon]="addOutline" aria-hidden="true" />
    <ng-content />
    <input
      #chooser
      type="file"
      class="upload-file-btn"
      [accept]="accept()"
      [attr.aria-label]="label()"
      (change)="chosen.emit(chooser)"
    />
  `,
  styles: `
    // Isolated, or the invisible chooser would lie above headers and sheets.
    :host {
      position: relative;
      display: grid;
      place-content: center;
      place-items: center;
      gap: 2px;
      aspect-ratio: 1;
      border: 1px dashed var(--velko-line-control);
      border-radius: var(--velko-radius-m);
      color: var(--velko-text-3);
      font: var(--velko-font-caption);
      isolation: isolate;
    }

    :host(:has(:active, :focus-visible)) {
      opacity: 0.7;
    }

    ion-icon {
      color: var(--velko-theme-ink);
      font-size: 24px;
    }
  `,
})
export class AddTileComponent {
  readonly label = input.required<string>();
  /** Any file, unless given. */
  readonly accept = input('');
  /** The chooser that holds the file. */
  readonly chosen = output<HTMLInputElement>();

  protected readonly addOutline = addOutline;
}
