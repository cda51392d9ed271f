import { Component, booleanAttribute, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chevronBackOutline, closeOutline } from 'ionicons/icons';
import { PageExit } from '@/shared/screen/page-exit';

/**
 * A screen's title row with its way out: back on a routed page, close in a modal. Its content stands at the right,
 * except for a `menu` of text tabs, which takes the heading's place, and a `leftmenu`.
 */
@Component({
  selector: 'app-page-header',
  imports: [IonIcon],
  host: { '[class]': 'themed() ? "themed-header" : "page-header"', style: 'display: block' },
  template: `
    <header class="bar">
      @if (canLeave()) {
        <button type="button" class="icon-button" [attr.aria-label]="wayOut.label" (click)="goBack()">
          <ion-icon [icon]="wayOut.icon" aria-hidden="true" />
        </button>
      }
      <ng-content select=".leftmenu" />
      @if (heading()) {
        <h1>{{ heading() }}</h1>
      }
      <ng-content select=".menu" />
      <div class="rightmenu"><ng-content /></div>
    </header>
  `,
})
export class PageHeaderComponent {
  private readonly exit = new PageExit();

  readonly heading = input('');
  /** White on the theme's fill. */
  readonly themed = input(false, { transform: booleanAttribute });
  readonly canLeave = input(true);
  /** For a screen that leads elsewhere than to the page beneath. */
  readonly leave = input<() => void>();

  protected readonly wayOut = this.exit.isModal
    ? { icon: closeOutline, label: '关闭' }
    : { icon: chevronBackOutline, label: '返回' };

  protected goBack(): void {
    const leave = this.leave();
    if (leave) leave();
    else void this.exit.leave();
  }
}
