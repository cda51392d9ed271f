import { inject, signal } from '@angular/core';
import type { CallLog } from '@/records/call';
import type { QuestionInfo } from '@/records/question';
import { CallService } from '@/services/api/call.service';
import { QuestionsService } from '@/services/api/questions.service';
import type { Answer } from '@/services/core/http.service';
import type { Room } from '../room/room';

/** What a tutoring room is held for: a question, a direct call or nothing, and on which side of it the user stands. */
export class Meeting {
  private readonly calls = inject(CallService);
  private readonly questions = inject(QuestionsService);

  readonly callType: 'answer' | 'call' | 'general';
  /** The id of the question or of the call's log. */
  readonly key: string;
  readonly questionInfo = signal<QuestionInfo | undefined>(undefined);
  readonly callInfo = signal<CallLog | undefined>(undefined);

  constructor(private readonly room: Room) {
    const { type, key = '' } = room.query;
    this.key = key;
    this.callType = key && (type === 'answer' || type === 'call') ? type : 'general';
  }

  /** In a call that is the callee. Everybody else is on the answerer's side, as all are until the record has come. */
  isAsker(): boolean {
    return this.room.userId === (this.questionInfo()?.askerId ?? this.callInfo()?.toUserId);
  }

  load(onLoaded: () => void): void {
    const take = <Record>(request: Answer<{ data: Record }>, keep: (record: Record) => void) =>
      this.room.read(request, (record) => {
        keep(record);
        onLoaded();
      });
    if (this.callType === 'answer') take(this.questions.loadQuestionInfo(this.key), this.questionInfo.set);
    if (this.callType === 'call') take(this.calls.loadCall(this.key), this.callInfo.set);
  }
}
