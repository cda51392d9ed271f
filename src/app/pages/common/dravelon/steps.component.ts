import { Component, input } from '@angular/core';

/** How something proceeds, line by line. The lines bring their own numbers. */
@Component({
  selector: 'app-steps',
  template: `
    <h3>{{ heading() }}</h3>
    @for (line of lines(); track line) {
      <p>{{ line }}</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 6px;
      padding: var(--velko-space-3) var(--velko-space-4);
      border-radius: var(--velko-radius-m);
      background: var(--velko-theme-tint);
      font: var(--velko-font-sub);
    }

    h3 {
      color: var(--velko-theme-ink);
      font-weight: 600;
    }

    p {
      padding-left: 1.6em;
      color: var(--velko-text-2);
      text-indent: -1.6em;
    }
  `,
})
export class StepsComponent {
  readonly heading = input('操作流程');
  readonly lines = input.required<readonly string[]>();
}
