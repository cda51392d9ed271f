import { Component, computed, inject, input } from '@angular/core';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import type { ArticleCode } from '@/records/discover';
import { DiscoverService } from '@/services/api/discover.service';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { ShownRecord } from '@/shared/lists/shown-record';
import { RichTextDirective } from '@/shared/rich-text.directive';

/** One of the operator's articles, opened by its code. */
@Component({
  selector: 'app-discover',
  imports: [AccountPageComponent, LoadStateComponent, RichTextDirective],
  template: `
    <app-account-page>
      @if (article.value(); as shown) {
        <h1>{{ shown.title }}</h1>
        <div [appRichText]="shown.content"></div>
      } @else {
        <app-load-state [state]="article.state()" [failure]="article.failure()" (retry)="article.load()" />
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

  protected readonly article = new ShownRecord(this.code, (code) => (code ? this.articles.load(code) : undefined));
}
