import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { checkmarkCircle, ellipseOutline, heart, pricetagsOutline } from 'ionicons/icons';
import type { LabelRow } from '../workspace';

/** The user's labels to choose from, under the way to the page that keeps them. */
@Component({
  selector: 'app-label-box',
  imports: [IonIcon],
  host: { role: 'group', 'aria-label': '我的标签' },
  templateUrl: './label-box.component.html',
  styleUrl: './label-box.component.scss',
})
export class LabelBoxComponent {
  readonly rows = input.required<LabelRow[]>();
  readonly choose = output<string>();
  readonly manage = output();

  protected readonly icons = { checkmarkCircle, ellipseOutline, heart, pricetagsOutline };
}
