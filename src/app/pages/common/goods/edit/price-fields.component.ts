import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline } from 'ionicons/icons';
import { numberOf } from '@/basics/number-text';
import { TextModelDirective } from '@/shared/text-model.directive';
import { PRICE_ICONS, type PriceField } from '../prices';
import type { GoodsForm } from './goods-form';

const WORDS: Record<PriceField, { caption: string; hint: string; name: string }> = {
  pricePlay: { caption: '视频收费', hint: '不限次数', name: '视频点播' },
  priceOne: { caption: '按次收费', hint: '每次/元', name: '单次答疑' },
  priceTime: { caption: '计时收费', hint: '每分钟/元', name: '计时答疑' },
  priceFixed: { caption: '包教包会', hint: '一口价/元', name: '包教包会' },
};

/** The prices of a service. */
@Component({
  selector: 'app-price-fields',
  imports: [IonIcon, TextModelDirective],
  template: `
    <div class="prices">
      @for (price of prices(); track price.name) {
        <label>
          <ion-icon [icon]="price.icon" [class.unset]="!numberOf(price.text())" aria-hidden="true" />
          {{ price.caption }}
          <input
            inputmode="decimal"
            autocomplete="off"
            [attr.aria-label]="price.name"
            [placeholder]="price.hint"
            [(appText)]="price.text"
          />
        </label>
      }
    </div>
    <p><ion-icon [icon]="alertCircleOutline" aria-hidden="true" />发布知识点服务可主动吸引提问(需先认证资格)</p>
  `,
  styleUrl: './price-fields.component.scss',
})
export class PriceFieldsComponent {
  readonly form = input.required<GoodsForm>();

  protected readonly numberOf = numberOf;
  protected readonly alertCircleOutline = alertCircleOutline;
  protected readonly prices = computed(() => {
    const { shownPrices, prices } = this.form();
    return shownPrices().map((field) => ({ ...WORDS[field], icon: PRICE_ICONS[field], text: prices[field] }));
  });
}
