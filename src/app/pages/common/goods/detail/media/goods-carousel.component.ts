import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import type { GoodsSku } from '@/records/goods';
import { isWebAddress } from '@/services/utils/page';
import type { GoodsVisit } from '../goods-visit';
import { GoodsVideoComponent } from './goods-video.component';
import { PictureSlideComponent } from './picture-slide.component';

const webOnly = (url: string) => (isWebAddress(url) ? url : '');

/** The slides of a goods: the picked sale item, the video, the pictures. Below them the sale items to pick from. */
@Component({
  selector: 'app-goods-carousel',
  imports: [DefaultPicPipe, GoodsVideoComponent, PictureSlideComponent],
  templateUrl: './goods-carousel.component.html',
  styleUrl: './goods-carousel.component.scss',
})
export class GoodsCarouselComponent {
  private readonly injector = inject(Injector);

  readonly visit = input.required<GoodsVisit>();

  private readonly row = viewChild.required<ElementRef<HTMLElement>>('row');
  protected readonly currentSku = signal<GoodsSku | undefined>(undefined);
  protected readonly place = signal(0);

  protected readonly pictures = computed(() => this.visit().goods.logoArr.map(webOnly));
  protected readonly videoUrl = computed(() => webOnly(this.visit().goods.videoUrl));
  protected readonly skus = computed(() =>
    (this.visit().skus.value() ?? []).map((sku) => ({ ...sku, url: webOnly(sku.url) })),
  );
  protected readonly slides = computed(() => [
    ...(this.currentSku() ? ['sku'] : []),
    ...(this.videoUrl() ? ['video'] : []),
    ...this.pictures().map(() => 'picture'),
  ]);

  protected notePlace({ scrollLeft, clientWidth }: HTMLElement): void {
    if (clientWidth) this.place.set(Math.round(scrollLeft / clientWidth));
  }

  /** For a mouse, which can't swipe. */
  protected showNext(): void {
    const row = this.row().nativeElement;
    row.scrollTo({ left: ((this.place() + 1) % this.slides().length) * row.clientWidth, behavior: 'smooth' });
  }

  protected selectSku(sku: GoodsSku): void {
    this.currentSku.set(sku);
    // Only once the slide is there: the row keeps to the one it shows when another is put before it.
    afterNextRender(() => this.row().nativeElement.scrollTo({ left: 0 }), { injector: this.injector });
  }
}
