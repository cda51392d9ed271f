import { Component, input } from '@angular/core';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import type { NoticeContent } from '@/records/notice-content';
import { RichTextDirective } from '@/shared/rich-text.directive';

/** One notice or task. Its content is the mark, which ends the last line. */
@Component({
  selector: 'app-notice-card',
  imports: [RelativeTimePipe, RichTextDirective],
  host: { class: 'card', role: 'article' },
  templateUrl: './notice-card.component.html',
  styleUrl: './notice-card.component.scss',
})
export class NoticeCardComponent {
  /** Who sent it, or what kind of task it is. */
  readonly source = input.required<string>();
  readonly row = input.required<{ title: string; createTime: string; jsonContent: NoticeContent }>();
}
