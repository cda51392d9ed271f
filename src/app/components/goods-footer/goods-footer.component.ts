import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chatbubbleEllipses, chatbubbleEllipsesOutline, heart, heartOutline, star, starOutline } from 'ionicons/icons';
import type { MarkedGoods } from '@/records/goods-display';

/** The bar below a goods: its three counters, and beside them the buttons that it is given. */
@Component({
  selector: 'goods-footer',
  imports: [IonIcon],
  templateUrl: './goods-footer.component.html',
  styleUrl: './goods-footer.component.scss',
  host: { class: 'page-footer' },
})
export class GoodsFooterComponent {
  readonly goods = input.required<MarkedGoods>();
  readonly like = output();
  readonly favorite = output();
  readonly appraise = output();

  protected readonly icons = { chatbubbleEllipses, chatbubbleEllipsesOutline, heart, heartOutline, star, starOutline };
}
