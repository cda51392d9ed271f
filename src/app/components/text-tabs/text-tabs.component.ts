import { Component, computed, input, output } from '@angular/core';

/** The captions of a page's views, for its header: <app-text-tabs class="menu" [tabs]="{ a: '已签' }" [(shown)]="tab" /> */
@Component({
  selector: 'app-text-tabs',
  template: `
    @for (key of keys(); track key) {
      <button
        type="button"
        class="m"
        [class.active]="key === shown()"
        [attr.aria-pressed]="key === shown()"
        (click)="shownChange.emit(key)"
      >
        {{ tabs()[key] }}
      </button>
    }
  `,
})
export class TextTabsComponent<Key extends string> {
  /** In the order in which they stand; keys that are numbers sort themselves first. An empty caption hides its tab. */
  readonly tabs = input.required<Record<Key, string>>();
  readonly shown = input.required<NoInfer<Key> | undefined>();
  /** At every tap, also on the tab that is shown. */
  readonly shownChange = output<Key>();

  protected readonly keys = computed(() => (Object.keys(this.tabs()) as Key[]).filter((key) => this.tabs()[key]));
}
