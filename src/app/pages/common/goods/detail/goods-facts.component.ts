import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { attachOutline, chatbubblesOutline, saveOutline } from 'ionicons/icons';
import { Utils } from '@/services/utils/utils';
import { RichTextDirective } from '@/shared/rich-text.directive';
import { PRICE_FIELDS, PRICE_ICONS, type PriceField } from '../prices';
import { AppraisalListComponent } from './appraisal-list.component';
import type { GoodsVisit } from './goods-visit';

const CAPTIONS: Record<PriceField, string> = {
  pricePlay: '视频收费',
  priceOne: '按次收费',
  priceTime: '计时收费（每分钟）',
  priceFixed: '包会收费',
};

/** What stands below a goods' pictures: its text, documents, prices and appraisals. */
@Component({
  selector: 'app-goods-facts',
  imports: [AppraisalListComponent, IonIcon, RichTextDirective],
  templateUrl: './goods-facts.component.html',
  styleUrl: './goods-facts.component.scss',
})
export class GoodsFactsComponent {
  protected readonly utils = inject(Utils);

  readonly visit = input.required<GoodsVisit>();

  protected readonly icons = { attachOutline, chatbubblesOutline, saveOutline };
  protected readonly prices = computed(() => {
    const { goods } = this.visit();
    const fields = PRICE_FIELDS.filter((field) => goods.kinds === 'S' && goods[field]);
    return fields.map((field) => ({ caption: CAPTIONS[field], icon: PRICE_ICONS[field], yuan: goods[field] }));
  });
}
