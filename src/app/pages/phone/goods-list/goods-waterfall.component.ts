import {
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  output,
  untracked,
  viewChild,
} from '@angular/core';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import type { ShownGoods } from '@/records/goods-display';
import { PageLinks } from '@/services/core/page-link';
import { ListEndComponent } from '@/shared/lists/list-end.component';
import { viewOf } from '@/shared/lists/list-view';
import { GoodsCardComponent } from './goods-card.component';
import type { GoodsList } from './goods-list';
import { Waterfall } from './waterfall';

/** Fetches the small copy that the card shows first. */
function measureCover({ defaultLogo }: ShownGoods): Promise<number | undefined> {
  return new Promise((resolve) => {
    const cover = new Image();
    cover.onload = () => resolve(cover.naturalHeight / cover.naturalWidth);
    cover.onerror = () => resolve(undefined);
    cover.src = new DefaultPicPipe().transform(defaultLogo, 'zx200');
  });
}

/** A list of goods as cards in columns, with its end. */
@Component({
  selector: 'app-goods-waterfall',
  imports: [GoodsCardComponent, ListEndComponent],
  templateUrl: './goods-waterfall.component.html',
  styleUrl: './goods-waterfall.component.scss',
})
export class GoodsWaterfallComponent {
  private readonly links = inject(PageLinks);

  readonly list = input.required<GoodsList>();
  /** Whether scrolling to the end reads further pages. */
  readonly readsOn = input(true);
  /** The user's own goods open the editor and carry a bin. */
  readonly own = input(false);
  /** The scaled copy that the covers end on; empty for the pictures themselves. */
  readonly coverSize = input('zx400');
  readonly emptyText = input('');
  readonly remove = output<ShownGoods>();

  private readonly grid = viewChild.required<ElementRef<HTMLElement>>('grid');
  protected readonly waterfall = new Waterfall(measureCover);
  /** Cards that wait for their covers count as loading, or the list's end would be in view and ask for page after page. */
  protected readonly shown = viewOf(() => this.list(), {
    state: computed(() => (this.waterfall.count() < this.list().rows().length ? 'loading' : this.list().state())),
    complete: computed(() => !this.readsOn() || this.list().complete()),
  });

  constructor() {
    effect(() => {
      const rows = this.list().rows();
      untracked(() => void this.show(rows));
    });
    const sizes = new ResizeObserver(() => this.fitColumns());
    sizes.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => sizes.disconnect());
  }

  protected open({ id, labelCode }: ShownGoods): void {
    void (this.own() ? this.links.go('goodsEdit', { id, labelCode }) : this.links.go('goodsDetail', { id }));
  }

  /** The style sheet decides how many fit. A hidden list keeps its columns. */
  private fitColumns(): void {
    const grid = this.grid().nativeElement;
    if (grid.clientWidth) this.waterfall.setColumnCount(getComputedStyle(grid).gridTemplateColumns.split(' ').length);
  }

  /** Fetches the detail's code once the covers are there, so that a tap waits for the goods alone. */
  private async show(rows: readonly ShownGoods[]): Promise<void> {
    await this.waterfall.show(rows);
    if (this.waterfall.count() && !this.own()) this.links.prepare('goodsDetail');
  }
}
