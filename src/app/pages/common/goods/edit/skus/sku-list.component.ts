import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { bagAddOutline } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import type { Skus } from './skus';

/** The sale items of a product; each opens its form. */
@Component({
  selector: 'app-sku-list',
  imports: [DefaultPicPipe, IonIcon, LoadStateComponent],
  templateUrl: './sku-list.component.html',
  styles: `
    :host {
      display: block;
      padding-inline: var(--velko-gutter);
    }

    h2 {
      font: var(--velko-font-headline);
    }

    .icon-button {
      margin-right: -10px;
      color: var(--velko-theme-ink);
    }

    .photo {
      --size: 52px;
    }
  `,
})
export class SkuListComponent {
  readonly skus = input.required<Skus>();

  protected readonly bagAddOutline = bagAddOutline;
}
