import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { RatingPost } from '@/components/evaluation/rating-post';
import { isOk } from '@/records/api-response';
import { EVALUATED_STATES, TIMING, endedUncounted, type EvaluateDesc } from '@/records/question';
import { QuestionsService } from '@/services/api/questions.service';
import { NetService } from '@/services/net/net.service';
import { Utils } from '@/services/utils/utils';
import { insist, untilMinutesPass } from '@/services/core/insist';
import { OneAtATime } from '@/shared/one-at-a-time';
import type { Room } from '../room/room';
import { DESERTED_MINUTES, type LessonTiming } from './lesson-timing';
import type { RoomSubject } from './room-subject';

const STARS = { atFirst: 5, unsolved: 2, leastIfSolved: 3 };
const ENDED_TEXT = '答疑已结束';

/** How one entry ends. Over a question the answerer completes it and goes, while the asker stays until she has rated. */
export class LessonExit {
  private readonly net = inject(NetService);
  private readonly questions = inject(QuestionsService);
  private readonly rating = new RatingPost();
  private readonly utils = inject(Utils);

  readonly posting = new OneAtATime();
  /** Whether the rating panel is open. */
  readonly showDialog = signal(false);
  readonly solved = signal(true);
  readonly stars = signal(STARS.atFirst);
  readonly isUncounted = computed(() => endedUncounted(this.subject.question.value()));
  /** Whether the line has come back, perhaps with an end that the user has missed. */
  private isBack = false;

  constructor(
    private readonly room: Room,
    private readonly subject: RoomSubject,
    private readonly timing: LessonTiming,
  ) {
    room.onLeave(() => this.showDialog.set(false));
    room.onReturn(() => (this.isBack ||= !this.showDialog()));
  }

  onExit(notify: boolean, text?: string): void {
    const { room, subject } = this;
    if (subject.callType !== 'answer') return room.goBack(notify, text);
    // What was missed is heard just before the line counts as open again.
    if (!notify && !this.net.isOpen()) this.isBack ||= !this.showDialog();
    this.timing.stopTiming(text, !notify);
    const { state = '', timing: time } = subject.question.value() ?? {};
    const isToRate = !EVALUATED_STATES.includes(state) && time?.apart !== 'still';
    if (subject.side() === 'answerer') this.submitComplete();
    else if (subject.side() && isToRate) return this.showDialog.set(true);
    room.goBack(notify, text);
  }

  /**
   * Leads on if the question's record says that the lesson is over, and answers whether it does: the asker to her
   * rating, and whoever has nothing left to do out of the room.
   */
  followEnd(): boolean {
    const { room, subject, timing } = this;
    const { state = '0', timing: time } = subject.question.value() ?? {};
    const isOver = (state !== '0' && state !== '1') || time?.timingFlag === TIMING.stopped;
    const isToRate = subject.side() === 'asker' && (state === '1' || state === '2');
    // She may have rated on another device meanwhile; the answer to a rating from here leads out by itself.
    const isTold = this.showDialog() && !this.isBack && (isToRate || this.posting.busy());
    this.isBack = false;
    if (!isOver || isTold) return isOver;
    const isNews = timing.timingFlag() !== TIMING.stopped;
    timing.takeStop(!!time?.endText);
    const stays = isToRate || state === '1';
    if (time?.endText ? isToRate || isNews || !stays : !stays) this.utils.showToast(time?.endText ?? ENDED_TEXT);
    if (isToRate) this.showDialog.set(true);
    else if (!stays) room.goBack(false);
    return true;
  }

  /** Keeps the stars in line with the toggle. */
  solvedChange(solved: boolean): void {
    this.solved.set(solved);
    this.stars.update((stars) => (solved ? Math.max(stars, STARS.leastIfSolved) : STARS.unsolved));
  }

  async postEvaluate(): Promise<void> {
    const { room, subject } = this;
    if (room.hasLeft) return;
    const evaluateDesc = JSON.stringify({ solved: this.solved() } satisfies EvaluateDesc);
    const evaluation = { questionId: subject.key, callId: subject.key, stars: this.stars(), evaluateDesc };
    await this.posting.run(async () => {
      const answer = await firstValueFrom(this.rating.send(evaluation));
      if (!isOk(answer)) {
        this.utils.showAlert('错误', answer.msg);
        return room.goBack(false);
      }
      subject.question.value.update((question) => question && { ...question, state: '3' });
      room.onExit(true, '对方离开');
    });
  }

  /** A refusal is nothing the answerer could act on: the rating, or the server by itself, ends the question too. */
  private submitComplete(): void {
    const complete = () => this.questions.complete({ id: this.subject.key });
    insist(complete, untilMinutesPass(DESERTED_MINUTES)).subscribe(
      (answer) => isOk(answer) || console.warn(answer.msg),
    );
  }
}
