import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { Maybe } from '@/basics/values';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { isOk } from '@/records/api-response';
import type { ArticleCode, DiscoverInfo } from '@/records/discover';
import { DiscoverService } from '@/services/api/discover.service';
import { Utils } from '@/services/utils/utils';
import { LoadStateComponent, type LoadState } from '@/shared/load-state.component';
import { RichTextDirective } from '@/shared/rich-text.directive';

/** One of the operator's articles, opened by its code. */
@Component({
  selector: 'app-discover',
  imports: [AccountPageComponent, LoadStateComponent, RichTextDirective],
  template: `
    <app-account-page>
      @if (article(); as article) {
        <h1>{{ article.title }}</h1>
        <div [appRichText]="article.content"></div>
      }
      <app-load-state [state]="state()" [failure]="failure()" (retry)="load()" />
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
  private readonly utils = inject(Utils);
  private request?: Subscription;

  readonly data = input<{ code?: ArticleCode }>({});

  protected readonly article = signal<Maybe<DiscoverInfo>>(null);
  protected readonly state = signal<LoadState>('idle');
  protected readonly failure = signal('');

  constructor() {
    // An address with another code keeps the page, without entering it anew.
    effect((onCleanup) => {
      if (this.data().code) untracked(() => this.load());
      onCleanup(() => this.request?.unsubscribe());
    });
  }

  protected load(): void {
    const { code } = this.data();
    if (!code) return;
    this.article.set(null);
    this.state.set('loading');
    this.request = this.articles.load(code).subscribe((answer) => {
      this.state.set(isOk(answer) ? 'loaded' : 'failed');
      if (isOk(answer)) return this.article.set(answer.data);
      this.failure.set(answer.msg);
      this.utils.showToast(answer.msg);
    });
  }
}
