import { Component, input, linkedSignal } from '@angular/core';
import { ChatQuestionComponent } from '@/components/chat-question/chat-question.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';

/** A chat over the whole screen. A later query that names no question leaves the one that is shown. */
@Component({
  selector: 'app-chat-page',
  imports: [ChatQuestionComponent, PageHeaderComponent],
  template: `
    @if (!questionId()) {
      <app-page-header heading="对话" />
    }
    <chat-question [questionId]="questionId()" [showBack]="true" />
  `,
  styles: `
    :host {
      background: var(--ion-background-color);
    }
  `,
})
export default class ChatPage {
  readonly data = input<{ questionId?: string }>({});

  protected readonly questionId = linkedSignal<string | undefined, string | undefined>({
    source: () => this.data().questionId,
    computation: (questionId, held) => questionId || held?.value,
  });
}
