/*
 * Shows the title and rich text of one article, picked by the code in the page's `data` input. The
 * code passes through a computed into a Reading, and the template draws the value it yields; while
 * that is empty, the load state stands in its place with the no-data notice inside. The reading
 * and the screen hook get the same `code` signal, so both concern the same article.
 */
import { Component, computed, inject, input } from '@angular/core';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import type { ArticleCode } from '@/records/discover';
import { DiscoverService } from '@/services/api/discover.service';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Reading } from '@/shared/reading';
import { RichTextDirective } from '@/shared/rich-text.directive';
import { onScreen } from '@/shared/screen/on-screen';

/** One of the operator's articles, opened by its code. */
@Component({
  selector: 'app-discover',
  imports: [AccountPageComponent, LoadStateComponent, NoDataComponent, RichTextDirective],
  template: `
    <app-account-page>
      @if (article.value(); as shown) {
        <h1>{{ shown.title }}</h1>
        <div [appRichText]="shown.content"></div>
      } @else {
        <app-load-state [of]="article"><app-no-data /></app-load-state>
      }
    </app-account-page>
  `,
  styles: `
    h1 {
      margin-block: var(--velko-space-2) var(--velko-space-4);
      font: var(--velko-font-title-1);
    }

    h1,
    .rich-text {
      padding-inline: var(--velko-space-1);
    }
  `,
})
export default class DiscoverPage {
  private readonly articles = inject(DiscoverService);

  readonly data = input<{ code?: ArticleCode }>();

  private readonly code = computed(() => this.data()?.code);

  /**
   * Without a code the loader gives back undefined and the service isn't called; with
   * 'DRAVELON_JOIN' it calls `load('DRAVELON_JOIN')`.
   */
  protected readonly article = new Reading((code) => code && this.articles.load(code), { about: this.code });

  constructor() {
    onScreen({ about: this.code, shown: () => this.article.reload() });
  }
}
