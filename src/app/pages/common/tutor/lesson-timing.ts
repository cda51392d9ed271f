import { computed, inject, signal } from '@angular/core';
import { formatSeconds } from '@/basics/dates';
import { isOk } from '@/records/api-response';
import type { RoomMessage } from '@/records/board/room-message';
import { CallService } from '@/services/api/call.service';
import { QuestionsService } from '@/services/api/questions.service';
import { Utils } from '@/services/utils/utils';
import { Countdown } from '@/shared/countdown';
import type { Room } from '../room/room';
import { LessonClock } from './lesson-clock';
import type { Meeting } from './meeting';

export const TIMING = { notStarted: '0', running: '1', paused: '-1', stopped: '2' } as const;

const REVIEW_SECONDS = 30;
/** By then the board has joined the room. */
const QUIZ_DELAY_MS = 3000;
/** The count at which the first minute is billed. The others follow every 60. */
const FIRST_BILLING_POINT = 3;
/** The one refusal of an update that ends the lesson. */
const NO_MONEY_TEXT = '余额不足';
const NO_MONEY_EXIT_MS = 2000;

/**
 * The clock of one entry. The answerer's side reviews, starts and pauses it; the asker's side follows, and has each
 * minute billed once the answerer has said that he is still there.
 */
export class LessonTiming {
  private readonly calls = inject(CallService);
  private readonly questions = inject(QuestionsService);
  private readonly utils = inject(Utils);
  private readonly review = new Countdown();
  private readonly clock = new LessonClock((seconds) => this.tick(seconds));
  private readonly flag = signal<(typeof TIMING)[keyof typeof TIMING]>(TIMING.notStarted);
  /** Null while the display belongs to the review. */
  private readonly written = signal<string | null>('');
  private billingPoints = 0;

  readonly timingFlag = this.flag.asReadonly();
  readonly secondShow = computed(() => {
    const left = this.review.seconds();
    return this.written() ?? (left < REVIEW_SECONDS ? `审题(${left})` : '');
  });

  constructor(
    private readonly room: Room,
    private readonly meeting: Meeting,
  ) {
    room.onLeave(() => this.halt());
  }

  /** Call it when the meeting's record has come. */
  autoTiming(): void {
    // The other side's start or stop may have been quicker than the record.
    if (this.flag() !== TIMING.notStarted) return;
    if (this.meeting.side() === 'asker') {
      this.written.set('审题中');
      this.room.after(QUIZ_DELAY_MS, () => this.room.send({ code: 'quizTiming', userId: this.room.userId }));
    } else {
      this.review.start(REVIEW_SECONDS, () => this.startTiming());
      this.written.set(null);
    }
  }

  canPause(): boolean {
    const isCounting = this.flag() === TIMING.running || this.flag() === TIMING.paused;
    return isCounting && this.meeting.side() === 'answerer';
  }

  /** Pauses, or ends the pause. */
  pauseTiming(): void {
    if (this.room.hasLeft || !this.canPause()) return;
    const timingFlag = this.flag() === TIMING.running ? TIMING.paused : TIMING.running;
    const { pauseSeconds } = this.clock;
    this.takePause({ timingFlag, pauseSeconds });
    this.room.send({ code: 'pauseTiming', timingFlag, pauseSeconds });
  }

  stopTiming(): void {
    if (this.flag() === TIMING.stopped) return;
    const { room, meeting } = this;
    const stop = { initiator: room.initiator, id: meeting.key, pauseSeconds: this.clock.pauseSeconds };
    // Not `follow`: the answerer leaves at once, and the request has to outlive him.
    this.questions.stopTiming(stop).subscribe((answer) => {
      if (isOk(answer)) {
        this.takeStop();
        return room.send({ code: 'stopTiming', questionId: meeting.key });
      }
      this.utils.showAlert('提示', answer.msg);
      room.goBack(false);
    });
  }

  receiveMessage(message: RoomMessage): void {
    switch (message.code) {
      case 'startTiming':
        return this.startClock();
      case 'stopTiming':
        return this.takeStop();
      case 'pauseTiming':
        return this.takePause(message);
      case 'quizTiming':
        return this.hearQuiz(message);
      case 'checkTeaJoined':
        return this.hearPresenceCheck(message);
    }
  }

  private startTiming(): void {
    const { room } = this;
    const { callType, key: id } = this.meeting;
    const [service, named] = callType === 'call' ? [this.calls, { callId: id }] : [this.questions, { questionId: id }];
    room.follow(service.startTiming({ initiator: room.initiator, id }), (answer) => {
      // The asker has ended the lesson meanwhile.
      if (this.flag() === TIMING.stopped) return;
      if (!isOk(answer)) return this.utils.showAlert('提示', answer.msg);
      this.startClock();
      room.send({ code: 'startTiming', ...named });
    });
  }

  /** The pauses so far stay known after either side's return, or the server would take them for minutes of the lesson. */
  private startClock(pauseSeconds: unknown = this.clock.pauseSeconds): void {
    this.flag.set(TIMING.running);
    this.review.stop();
    this.billingPoints = 0;
    this.clock.start(Number(pauseSeconds) || 0);
  }

  private tick(seconds: number): void {
    this.written.set(formatSeconds(seconds));
    const passed = Math.floor((seconds - FIRST_BILLING_POINT) / 60) + 1;
    if (passed <= this.billingPoints || !this.isBilled()) return;
    this.billingPoints = passed;
    this.room.send({ code: 'checkTeaJoined', stuUserId: this.room.userId });
  }

  private takePause({ timingFlag, pauseSeconds }: Omit<RoomMessage, 'code'>): void {
    // A tap that has crossed the stop.
    if (this.flag() === TIMING.stopped) return;
    if (timingFlag === TIMING.paused) {
      this.flag.set(timingFlag);
      this.clock.pause();
      this.written.set('暂停');
    } else if (timingFlag === TIMING.running) {
      // Who has entered during the pause has no clock yet.
      if (this.clock.isStopped) return this.startClock(pauseSeconds);
      this.flag.set(timingFlag);
      this.clock.run();
    }
  }

  private takeStop(): void {
    this.flag.set(TIMING.stopped);
    this.halt();
  }

  private halt(): void {
    this.review.stop();
    this.clock.stop();
  }

  /** An asker who comes late asks whether the clock runs already. */
  private hearQuiz({ userId, started, pauseSeconds }: RoomMessage): void {
    if (started) {
      if (userId === this.room.userId) this.startClock(pauseSeconds);
    } else if (this.meeting.side() === 'answerer' && this.flag() === TIMING.running) {
      const { pauseSeconds } = this.clock;
      this.room.send({ code: 'quizTiming', userId, started: true, pauseSeconds }, String(userId));
    }
  }

  private hearPresenceCheck({ stuUserId, isTeaJoined }: RoomMessage): void {
    const { userId } = this.room;
    if (isTeaJoined) {
      if (stuUserId === userId && this.isBilled()) this.updateTiming();
    } else if (this.meeting.side() === 'answerer') {
      this.room.send({ code: 'checkTeaJoined', stuUserId, teaUserId: userId, isTeaJoined: true }, String(stuUserId));
    }
  }

  private updateTiming(): void {
    const { room } = this;
    const update = { id: this.meeting.key, pauseSeconds: this.clock.pauseSeconds };
    room.follow(this.questions.updateTiming(update), (answer) => {
      if (isOk(answer)) return;
      this.utils.showAlert('提示', answer.msg);
      if (answer.msg === NO_MONEY_TEXT) room.after(NO_MONEY_EXIT_MS, () => room.onExit(true, NO_MONEY_TEXT));
    });
  }

  private isBilled(): boolean {
    return this.meeting.callType === 'answer' && this.meeting.side() === 'asker';
  }
}
