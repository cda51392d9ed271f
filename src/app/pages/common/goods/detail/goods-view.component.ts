import {
  Component,
  DestroyRef,
  Injector,
  effect,
  inject,
  input,
  runInInjectionContext,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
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
import { LatestRead } from '@/shared/lists/latest-read';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { PageExit } from '@/shared/screen/page-exit';
import { whileShown } from '@/shared/screen/while-shown';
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
  private readonly life = inject(DestroyRef);
  protected readonly exit = new PageExit();

  readonly goodsId = input<string>();

  private readonly content = viewChild.required(IonContent);
  protected readonly read = new LatestRead();
  protected readonly current = signal<GoodsVisit | undefined>(undefined);
  protected readonly shareSocialOutline = shareSocialOutline;

  constructor() {
    effect(() => {
      this.goodsId();
      untracked(() => void this.load());
    });
    // A lesson that was asked at the fixed price has bought it meanwhile.
    whileShown(() => untracked(() => this.current()?.purchases.load()));
  }

  protected async load(): Promise<void> {
    const id = this.goodsId();
    const answer = id && (await this.read.run(this.api.getInfo(id)));
    if (!answer || this.life.destroyed) return;
    const visit = runInInjectionContext(this.injector, () => new GoodsVisit(answer.data));
    if (this.current()) void this.content().scrollToTop();
    this.current.set(visit);
    visit.load();
  }
}
