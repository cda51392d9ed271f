import { Component, input } from '@angular/core';

/** One row of a chat: `[avatar]` at the speaker's side, the `[meta]` line, and the bubbles below it. */
@Component({
  selector: 'app-chat-entry',
  template: `
    <ng-content select="[avatar]" />
    <div class="said">
      <div class="meta"><ng-content select="[meta]" /></div>
      <ng-content />
    </div>
  `,
  styleUrl: './chat-entry.component.scss',
  host: { '[class.mine]': 'isOwn()' },
})
export class ChatEntryComponent {
  readonly isOwn = input(false);
}
