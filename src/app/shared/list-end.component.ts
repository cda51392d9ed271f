import { Component, ElementRef, effect, inject, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { PagedList } from './paged-list';

/** Stands below the rows of a `PagedList`: says that it is loading, failed or empty, and asks for more when in view. */
@Component({
  selector: 'app-list-end',
  imports: [IonSpinner],
  template: `
    @if (list().state() === 'loading') {
      <p class="line" role="status"><ion-spinner name="crescent" />{{ loadingText() }}</p>
    } @else if (list().state() === 'failed') {
      <button type="button" class="line" (click)="list().more()">{{ list().failure() }} <a>重试</a></button>
    } @else if (list().complete() && !list().rows().length) {
      <div class="no-data">
        <img src="assets/img/nodata.svg" alt="" />
        <p class="desc">{{ emptyText() }}</p>
      </div>
    }
  `,
  styleUrl: './list-end.component.scss',
})
export class ListEndComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly list = input.required<Pick<PagedList<unknown>, 'rows' | 'state' | 'failure' | 'complete' | 'more'>>();
  readonly emptyText = input('未找到符合条件的记录');
  readonly loadingText = input('奋力加载中...');

  constructor() {
    // Watching starts anew after every page, so that a page too short to fill the screen is followed by the next.
    effect((onCleanup) => {
      const list = this.list();
      if (list.state() !== 'loaded' || list.complete()) return;
      const observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && list.more());
      observer.observe(this.host);
      onCleanup(() => observer.disconnect());
    });
  }
}
