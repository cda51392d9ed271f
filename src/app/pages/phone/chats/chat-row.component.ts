import { Component, input, output } from '@angular/core';
import type { Maybe } from '@/basics/values';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';

/** One conversation: who, when, the last words and how many wait. Its content is the picture. */
@Component({
  selector: 'app-chat-row',
  imports: [RelativeTimePipe],
  template: `
    <button type="button" class="row" (click)="open.emit()">
      <ng-content />
      <span class="lines">
        <b class="ellipsis">{{ name() }}</b>
        <small>{{ time() | relativeTime }}</small>
        <span class="ellipsis">{{ text() }}</span>
        @if (count()) {
          <span class="badge">{{ count() }}</span>
        }
      </span>
    </button>
  `,
  styleUrl: './chat-row.component.scss',
})
export class ChatRowComponent {
  readonly name = input.required<string>();
  readonly time = input<string>();
  readonly text = input<Maybe<string>>();
  readonly count = input.required<number>();
  readonly open = output();
}
