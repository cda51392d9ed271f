import { Component, computed, input, model } from '@angular/core';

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
        (click)="shown.set(key)"
      >
        {{ tabs()[key] }}
      </button>
    }
  `,
})
export class TextTabsComponent<Key extends string> {
  /** In the order in which they stand. */
  readonly tabs = input.required<Record<Key, string>>();
  readonly shown = model.required<Key>();

  protected readonly keys = computed(() => Object.keys(this.tabs()) as Key[]);
}
