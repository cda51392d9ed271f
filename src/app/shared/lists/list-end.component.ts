import { Component, ElementRef, computed, effect, inject, input, signal } from '@angular/core';
import { FirstCards } from '@/services/core/first-cards';
import type { Readable } from '../reading';
import { LoadStateComponent } from './load-state.component';
import { NoDataComponent } from './no-data.component';
import type { ListView } from './list-view';

/** A further page that comes sooner is not announced: the notice's coming and going would halt the scrolling. */
const LATE_MS = 300;

/**
 * Stands below the rows of a `PagedList`: says that it is loading, failed or empty, and asks for more when in view.
 * Its content replaces the usual notice of an empty list.
 */
@Component({
  selector: 'app-list-end',
  imports: [LoadStateComponent, NoDataComponent],
  host: { style: 'display: block' },
  template: `
    <app-load-state [of]="reading" [loadingText]="loadingText()">
      @if (!list().rows().length && list().complete()) {
        <ng-content>
          <app-no-data [text]="emptyText()" />
        </ng-content>
      }
    </app-load-state>
  `,
})
export class ListEndComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly list = input.required<ListView>();
  readonly emptyText = input('未找到符合条件的记录');
  readonly loadingText = input('奋力加载中...');

  private readonly isLate = signal(false);
  protected readonly reading: Readable = {
    status: computed(() => {
      const [{ state, rows }, isLate] = [this.list(), this.isLate()];
      return state() === 'loading' && rows().length && !isLate ? 'resolved' : state();
    }),
    error: computed(() => new Error(this.list().failure())),
    reload: () => this.list().more(),
  };

  constructor() {
    const firstCards = inject(FirstCards);
    effect(() => {
      if (['resolved', 'error'].includes(this.list().state())) firstCards.noteArrival();
    });
    effect((onCleanup) => {
      if (this.list().state() !== 'loading') return;
      const timer = setTimeout(() => this.isLate.set(true), LATE_MS);
      onCleanup(() => {
        clearTimeout(timer);
        this.isLate.set(false);
      });
    });
    // Watching starts anew after every page, so that a page too short to fill the screen is followed by the next.
    effect((onCleanup) => {
      const list = this.list();
      if (list.state() !== 'resolved' || list.complete()) return;
      const observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && list.more());
      observer.observe(this.host);
      onCleanup(() => observer.disconnect());
    });
  }
}
