import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeOutline } from 'ionicons/icons';
import { BackDirective } from '@/shared/screen/back.directive';

/**
 * A bottom sheet within a page, which exists while it is open. It stands after `<ion-content>`, its content brings its
 * own side padding, and `--sheet-height` is the most that it takes of the screen.
 */
@Component({
  selector: 'app-sheet',
  imports: [BackDirective, IonIcon],
  template: `
    <div class="pop-menu-box" (appBack)="closed.emit()">
      <div class="pop-menu-mask" aria-hidden="true" (click)="closed.emit()"></div>
      <div class="pop-menu-content" role="dialog" [attr.aria-label]="heading() || label()">
        <div class="title">
          {{ heading() }}
          <button type="button" class="icon-button" aria-label="关闭" (click)="closed.emit()">
            <ion-icon [icon]="closeOutline" aria-hidden="true" />
          </button>
        </div>
        <ng-content />
      </div>
    </div>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class SheetComponent {
  readonly heading = input('');
  /** Names a sheet without a heading for screen readers. */
  readonly label = input('');
  readonly closed = output();

  protected readonly closeOutline = closeOutline;
}
