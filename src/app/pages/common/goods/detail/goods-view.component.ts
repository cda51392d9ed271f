import { Component, Injector, computed, effect, inject, input, runInInjectionContext, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { shareSocialOutline } from 'ionicons/icons';
import { DispatchDialogComponent } from '@/components/dispatch/dispatch-dialog.component';
import { DispatchHourglassComponent } from '@/components/dispatch/dispatch-hourglass.component';
import { GoodsBuyComponent } from '@/components/goods-buy/goods-buy.component';
import { GoodsFooterComponent } from '@/components/goods-footer/goods-footer.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { SheetComponent } from '@/components/sheet/sheet.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { GoodsService } from '@/services/api/goods.service';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { TextModelDirective } from '@/shared/text-model.directive';
import { GoodsFactsComponent } from './goods-facts.component';
import { GoodsVisit } from './goods-visit';
import { GoodsCarouselComponent } from './media/goods-carousel.component';

/** A published goods with everything that can be done with it. Its owner sees the same as everybody. */
@Component({
  selector: 'goods-view',
  imports: [
    DefaultAvatarPipe,
    DispatchDialogComponent,
    DispatchHourglassComponent,
    GoodsBuyComponent,
    GoodsCarouselComponent,
    GoodsFactsComponent,
    GoodsFooterComponent,
    IonButton,
    IonContent,
    IonIcon,
    LoadStateComponent,
    NoDataComponent,
    PageHeaderComponent,
    SheetComponent,
    TextModelDirective,
  ],
  templateUrl: './goods-view.component.html',
  styleUrl: './goods-view.component.scss',
  host: { class: 'ion-page' },
})
export class GoodsViewComponent {
  private readonly api = inject(GoodsService);
  private readonly injector = inject(Injector);
  protected readonly exit = new PageExit();

  readonly goodsId = input<string>();

  protected readonly goods = new Reading((id) => (id ? this.api.getInfo(id) : undefined), { about: this.goodsId });
  protected readonly visit = computed(() => {
    const goods = this.goods.value();
    const reload = () => this.goods.reload();
    return goods && untracked(() => runInInjectionContext(this.injector, () => new GoodsVisit(goods, reload)));
  });
  protected readonly shareSocialOutline = shareSocialOutline;

  constructor() {
    // A goods that stands there stays as it is. But a lesson that was asked at its fixed price has bought it meanwhile.
    onScreen({ about: this.goodsId, read: () => (this.visit()?.purchases.held ?? this.goods).reload() });
    effect(() => {
      const visit = this.visit();
      untracked(() => visit?.load());
    });
  }
}
