import { Component, input } from '@angular/core';

/** One row of a chat: `[avatar]` at the speaker's side, the `[meta]` line, and the bubbles below it. */
@Component({
  selector: 'app-chat-entry',
  template: `
    <ng-content select="[avatar]" />
    <div class="said">
      <!-- A screen reader tells what is new in a chat, but not each minute how old all of it is. -->
      <div class="meta" aria-live="off"><ng-content select="[meta]" /></div>
      <ng-content />
    </div>
  `,
  styleUrl: './chat-entry.component.scss',
  host: { '[class.mine]': 'isOwn()' },
})
export class ChatEntryComponent {
  readonly isOwn = input(false);
}
