import { computed, inject } from '@angular/core';
import type { Data } from '@/records/api-response';
import type { CallLog } from '@/records/call';
import type { QuestionInfo } from '@/records/question';
import { CallService } from '@/services/api/call.service';
import { QuestionsService } from '@/services/api/questions.service';
import type { Reading } from '@/shared/reading';
import type { Room } from '../room/room';

/** How soon the question is read again, also while somebody waits alone for the other. */
const REFRESH_MS = { together: 20_000, apart: 3000 };

/** What a tutoring room is held for: a question, a direct call or nothing, and on which side of it the user stands. */
export class RoomSubject {
  readonly callType: 'answer' | 'call' | 'general';
  /** The id of the question or of the call's log. */
  readonly key: string;
  readonly question: Reading<Data<QuestionInfo>>;
  readonly call: Reading<Data<CallLog>>;

  /** Unknown until the record has come. In a call the callee counts as the asker. */
  readonly side = computed(() => {
    const [question, call] = [this.question.value(), this.call.value()];
    if (!question && !call) return undefined;
    return this.room.userId === (question?.askerId ?? call?.toUserId) ? 'asker' : 'answerer';
  });

  constructor(
    private readonly room: Room,
    /** Runs each time that the record has come. */
    onLoaded: () => void,
  ) {
    const [calls, questions] = [inject(CallService), inject(QuestionsService)];
    const { type, key = '' } = room.query;
    this.key = key;
    this.callType = key && (type === 'answer' || type === 'call') ? type : 'general';
    this.question = room.record(
      () => (this.callType === 'answer' ? questions.loadQuestionInfo(key) : undefined),
      onLoaded,
      { refreshMs: (question) => (question?.timing?.apart ? REFRESH_MS.apart : REFRESH_MS.together) },
    );
    this.call = room.record(() => (this.callType === 'call' ? calls.loadCall(key) : undefined), onLoaded);
  }
}
