import { inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { firstValueFrom } from 'rxjs';
import type { QuestionList } from '@/pages/common/questions/question-list';
import { isOk } from '@/records/api-response';
import { isLive, isRunningLesson, type ListedQuestion, type QuestionInfo } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { LiveRooms } from '@/services/push/live-rooms';
import { Utils } from '@/services/utils/utils';

/** Which question the chat pane shows, and where a row of the list beside it leads. */
export class QuestionPane {
  private readonly questions = inject(QuestionsService);
  private readonly rooms = inject(LiveRooms);
  private readonly utils = inject(Utils);
  private readonly current = signal<{ id: string } | undefined>(undefined);

  /** Each new record makes the chat load again. */
  readonly currentQuestion = this.current.asReadonly();

  constructor(private readonly list: QuestionList) {
    list.loaded.pipe(takeUntilDestroyed()).subscribe(() => this.fillIfEmpty());
  }

  holds(id: string): boolean {
    return this.current()?.id === id;
  }

  show(id: string): void {
    this.current.set({ id });
  }

  /** The list may still mark what the chat has shown by now, or tell an older state of it. */
  noteSeen({ id, state }: QuestionInfo): void {
    const row = this.list.rows().find((listed) => listed.id === id);
    if (row && (row.answererFlag === '0' || row.state !== state)) this.list.reload();
  }

  goChat(question: ListedQuestion): void {
    const { id, state } = question;
    const isDispatched = isLive(question) && state === '0';
    if (isDispatched && this.holds(id)) this.utils.showToast('正在派单,请稍候...');
    else if (isRunningLesson(question)) void this.list.rejoinRoom(question);
    else this.show(id);
  }

  /** A running lesson calls the user in only once: whoever has left it must not be pulled back. */
  private fillIfEmpty(): void {
    const first = this.list.rows().at(0);
    if (this.current() || !first || this.rooms.mustStay()) return;
    if (isRunningLesson(first) && !this.rooms.hasLeft(first.id)) void this.callIn(first);
    else this.show(first.id);
  }

  /** Leaves the lesson to the user's other device, if it is there already. */
  private async callIn(question: ListedQuestion): Promise<void> {
    const answer = await firstValueFrom(this.questions.loadQuestionInfo(question.id));
    if (this.current() || this.rooms.mustStay()) return;
    if (isOk(answer) && isRunningLesson(answer.data) && !answer.data.timing?.isReaderIn)
      await this.list.rejoinRoom(question);
    else this.show(question.id);
  }
}
