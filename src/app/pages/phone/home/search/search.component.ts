import { Component, ElementRef, afterNextRender, inject, output, signal, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { apertureOutline, closeCircle, closeOutline, searchOutline } from 'ionicons/icons';
import { nextSearch } from '@/basics/texts';
import { GoodsService } from '@/services/api/goods.service';
import { BackDirective } from '@/shared/screen/back.directive';
import { TextModelDirective } from '@/shared/text-model.directive';
import { GoodsList } from '../../goods-list/goods-list';
import { GoodsWaterfallComponent } from '../../goods-list/goods-waterfall.component';
import { CoversTabsDirective } from '../covers-tabs.directive';

/** Lies over the whole home and finds goods by their title while the user types. */
@Component({
  selector: 'home-search',
  imports: [IonContent, IonIcon, BackDirective, CoversTabsDirective, GoodsWaterfallComponent, TextModelDirective],
  templateUrl: './search.component.html',
  styleUrl: './search.component.scss',
})
export class SearchPage {
  private readonly goods = inject(GoodsService);
  /** What the hits were found by. An emptied field leaves it, and them, as they are. */
  private title = '';

  readonly exit = output();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  protected readonly icons = { apertureOutline, closeCircle, closeOutline, searchOutline };
  protected readonly typed = signal('');
  protected readonly list = new GoodsList((query) => this.goods.searchPage({ ...query, title: this.title }));

  constructor() {
    afterNextRender(() => this.focus());
  }

  protected handleInput(text: string): void {
    this.typed.set(text);
    const title = nextSearch(text, this.title);
    if (!text || title === undefined) return;
    this.title = title;
    if (title) this.list.reset();
    else this.list.clear();
  }

  protected clear(): void {
    this.typed.set('');
    this.focus();
  }

  /** The hits are there already, and the keyboard hides half of them. */
  protected showHits(): void {
    this.field().nativeElement.blur();
  }

  private focus(): void {
    // The field is still sliding in from below the screen.
    this.field().nativeElement.focus({ preventScroll: true });
  }
}
