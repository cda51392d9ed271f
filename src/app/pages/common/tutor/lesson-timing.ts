import { computed, inject, signal } from '@angular/core';
import { formatSeconds } from '@/basics/dates';
import { isOk, isSilent } from '@/records/api-response';
import type { RoomMessage } from '@/records/board/room-message';
import { NO_MONEY_TEXT, STOPPED_BY_ASKER_TEXT, TIMING, type TimingFlag } from '@/records/question';
import { CallService } from '@/services/api/call.service';
import { QuestionsService } from '@/services/api/questions.service';
import { Utils } from '@/services/utils/utils';
import { Countdown } from '@/shared/countdown';
import { insist, untilMinutesPass } from '@/services/core/insist';
import type { Room } from '../room/room';
import { Stopwatch } from './stopwatch';
import type { RoomSubject } from './room-subject';

const REVIEW_SECONDS = 30;
/** By then the board has joined the room. */
const QUIZ_DELAY_MS = 3000;
/** The count at which the first minute is billed. The others follow every 60. */
const FIRST_BILLING_POINT = 3;
/** By then the server has ended a lesson that both have left. */
export const DESERTED_MINUTES = 30;
const NO_MONEY_EXIT_MS = 2000;
const WAITING_TEXT = '等待对方';
const STOPPED_BY_OTHER_TEXT = '对方已结束';
/** Two clocks that differ by less only have a line between them. */
const TOLERATED_SECONDS = 2;

/** What the server or the other side says of the clock. An older app says less. */
type Told = { [Field in 'code' | 'timingFlag' | 'seconds' | 'pauseSeconds' | 'apart']?: unknown };

/**
 * The clock of one entry. The answerer's side reviews, starts and pauses it; the asker's side follows, and reports each
 * minute once the answerer has said that he is still there. Older backends bill by that report; others count themselves.
 */
export class LessonTiming {
  private readonly calls = inject(CallService);
  private readonly questions = inject(QuestionsService);
  private readonly utils = inject(Utils);
  private readonly review = new Countdown();
  private readonly clock = new Stopwatch((seconds) => this.tick(seconds));
  private readonly flag = signal<TimingFlag>(TIMING.notStarted);
  /** Null while the display belongs to the review. */
  private readonly written = signal<string | null>('');
  /** Whether the running clock stands, because the other side is away. The server alone knows. */
  private readonly isWaiting = signal(false);
  private billingPoints = 0;

  readonly timingFlag = this.flag.asReadonly();
  readonly secondShow = computed(() => {
    if (this.isWaiting() && this.flag() === TIMING.running) return WAITING_TEXT;
    const left = this.review.seconds();
    return this.written() ?? (left < REVIEW_SECONDS ? `审题(${left})` : '');
  });

  constructor(
    private readonly room: Room,
    private readonly subject: RoomSubject,
  ) {
    room.onLeave(() => this.halt());
    room.onReturn(() => this.tellAsker());
  }

  /** Call it whenever the record of a lesson or call that goes on has come. */
  autoTiming(): void {
    const time = this.subject.question.value()?.timing;
    const isAsker = this.subject.side() === 'asker';
    // The clock goes on from a pause with whoever is there by then.
    if (this.flag() === TIMING.paused) this.isWaiting.set(!!time?.apart);
    // The server knows what this device has missed, except the answerer's last word on a pause, which may be on its way.
    const isHeard = isAsker || this.flag() === TIMING.notStarted || this.flag() === time?.timingFlag;
    if (isHeard && time?.timingFlag === TIMING.paused) return this.takePause(time);
    if (isHeard && time?.timingFlag === TIMING.running) return this.setClock(time);
    // The other side's start or stop may have been quicker than the record.
    if (this.flag() !== TIMING.notStarted) return;
    if (isAsker) this.awaitStart();
    else this.beginReview();
  }

  canPause(): boolean {
    const isCounting = this.flag() === TIMING.running || this.flag() === TIMING.paused;
    return isCounting && this.subject.side() === 'answerer';
  }

  /** Pauses, or ends the pause. */
  pauseTiming(): void {
    if (this.room.hasLeft || !this.canPause()) return;
    const timingFlag = this.flag() === TIMING.running ? TIMING.paused : TIMING.running;
    this.takePause({ timingFlag });
    const tell = () => this.room.send({ code: 'pauseTiming', timingFlag, ...this.count() });
    tell();
    if (this.subject.callType !== 'answer') return;
    const report = () => {
      const { pauseSeconds } = this.clock;
      return this.questions.pauseTiming({ id: this.subject.key, timingFlag, pauseSeconds });
    };
    const isDue = () => this.flag() === timingFlag;
    // Again, because the record that the asker has read meanwhile may not have known of it.
    this.room.follow(insist(report, isDue), () => isDue() && tell());
  }

  /** The other side reads the text, unless it has left already. */
  stopTiming(text?: string, hasOtherLeft = false): void {
    if (this.flag() === TIMING.stopped) return;
    const { room, subject } = this;
    const stop = { initiator: room.initiator, id: subject.key, pauseSeconds: this.clock.pauseSeconds };
    let tries = 0;
    const request = () => (tries++, this.questions.stopTiming(stop));
    // Not `follow`: the answerer leaves at once, and the request has to outlive him.
    insist(request, untilMinutesPass(DESERTED_MINUTES)).subscribe((answer) => {
      // Not every server lets a lesson be stopped twice: by either side, or again after an answer that was lost.
      if (isOk(answer) || hasOtherLeft || tries > 1) {
        this.takeStop();
        // What she is to pay depends on it, and she may rate before the record is read again.
        const timing = isOk(answer) && answer.data;
        if (timing) subject.question.value.update((question) => question && { ...question, timing });
        return room.send({ code: 'stopTiming', questionId: subject.key, ...(text && { msg: text }) });
      }
      this.utils.showAlert('提示', answer.msg);
      room.goBack(false);
    });
  }

  receiveMessage(message: RoomMessage): void {
    switch (message.code) {
      case 'startTiming':
        // Its sender has started already, and gets a copy.
        return this.subject.side() === 'answerer' ? undefined : this.startClock(message);
      case 'stopTiming':
        // Its sender gets a copy.
        return this.flag() === TIMING.stopped ? undefined : this.hearStop(message['msg']);
      case 'pauseTiming':
        return this.takePause(message);
      case 'quizTiming':
        return this.hearQuiz(message);
      case 'checkTeaJoined':
        return this.hearPresenceCheck(message);
    }
  }

  /** If the other side has stopped it, the answerer is still in the room and reads that in place of his time. */
  takeStop(isByOther = false): void {
    this.flag.set(TIMING.stopped);
    this.halt();
    if (isByOther && this.subject.side() === 'answerer') this.written.set(STOPPED_BY_OTHER_TEXT);
  }

  private hearStop(text: unknown): void {
    this.takeStop(true);
    if (text) this.utils.showAlert('提示', String(text));
    else if (this.subject.side() === 'answerer') this.utils.showToast(STOPPED_BY_ASKER_TEXT);
  }

  private awaitStart(): void {
    this.written.set('审题中');
    this.room.after(QUIZ_DELAY_MS, () => this.room.send({ code: 'quizTiming', userId: this.room.userId }));
  }

  private beginReview(): void {
    if (this.written() === null) return;
    this.review.start(REVIEW_SECONDS, () => this.startTiming());
    this.written.set(null);
  }

  /** Leaves a clock alone that is right, and the minutes that it has had billed. */
  private setClock(time: Told): void {
    const isRight =
      Math.abs(Number(time.seconds) - this.clock.seconds) < TOLERATED_SECONDS && !!time.apart === this.isWaiting();
    if (this.flag() !== TIMING.running || !isRight) this.startClock(time);
  }

  private startTiming(): void {
    const { room } = this;
    const { callType, key: id } = this.subject;
    const [service, named] = callType === 'call' ? [this.calls, { callId: id }] : [this.questions, { questionId: id }];
    const start = () => service.startTiming({ initiator: room.initiator, id });
    const isDue = () => this.flag() !== TIMING.stopped;
    room.follow(insist<{ data?: Told }>(start, isDue), (answer) => {
      // The asker has ended the lesson meanwhile.
      if (!isDue()) return;
      if (!isOk(answer)) return this.utils.showAlert('提示', answer.msg);
      this.startClock(answer.data);
      room.send({ code: 'startTiming', ...named, ...(answer.data ? this.count() : {}) });
    });
  }

  /** The pauses so far stay known after either side's return, or the server would take them for minutes of the lesson. */
  private startClock({ seconds, pauseSeconds, apart }: Told = {}): void {
    const spent = Number(seconds) || 0;
    this.flag.set(TIMING.running);
    this.review.stop();
    // One that is only put right has had its minutes billed, except those that it is put back by.
    this.billingPoints = Math.min(this.billingPoints, billingPointsBy(1 + spent));
    this.clock.start(spent, Number(pauseSeconds ?? this.clock.pauseSeconds) || 0);
    this.isWaiting.set(!!apart);
    if (apart) this.clock.pause();
  }

  private count(): { seconds: number; pauseSeconds: number } {
    return { seconds: this.clock.seconds, pauseSeconds: this.clock.pauseSeconds };
  }

  private tick(seconds: number): void {
    this.written.set(formatSeconds(seconds));
    const passed = billingPointsBy(seconds);
    if (passed <= this.billingPoints || !this.isBilled()) return;
    this.billingPoints = passed;
    this.room.send({ code: 'checkTeaJoined', stuUserId: this.room.userId });
  }

  private takePause(told: Told): void {
    const { timingFlag } = told;
    // A tap that has crossed the stop.
    if (this.flag() === TIMING.stopped) return;
    // Who has entered during the pause has no clock yet.
    const isNew = this.clock.isStopped;
    if (timingFlag === TIMING.paused) {
      if (isNew && told.seconds !== undefined) this.startClock(told);
      this.flag.set(timingFlag);
      this.clock.pause();
      this.written.set('暂停');
    } else if (timingFlag === TIMING.running) {
      if (isNew) return this.startClock(told);
      this.flag.set(timingFlag);
      if (!this.isWaiting()) this.clock.run();
    }
  }

  private halt(): void {
    this.review.stop();
    this.clock.stop();
  }

  /** An asker who comes late asks whether the clock runs already. */
  private hearQuiz(message: RoomMessage): void {
    const { userId, started } = message;
    if (!started) this.tellAsker(String(userId));
    else if (userId === this.room.userId) this.setClock(message);
  }

  private tellAsker(userId = this.subject.question.value()?.askerId): void {
    if (!userId || this.subject.side() !== 'answerer') return;
    if (this.flag() === TIMING.running)
      this.room.send({ code: 'quizTiming', userId, started: true, ...this.count() }, userId);
    else if (this.flag() === TIMING.paused)
      this.room.send({ code: 'pauseTiming', timingFlag: TIMING.paused, ...this.count() }, userId);
  }

  private hearPresenceCheck({ stuUserId, isTeaJoined }: RoomMessage): void {
    const { userId } = this.room;
    if (isTeaJoined) {
      if (stuUserId === userId && this.isBilled()) this.updateTiming();
    } else if (this.subject.side() === 'answerer') {
      this.room.send({ code: 'checkTeaJoined', stuUserId, teaUserId: userId, isTeaJoined: true }, String(stuUserId));
    }
  }

  private updateTiming(): void {
    const { room } = this;
    const update = { id: this.subject.key, pauseSeconds: this.clock.pauseSeconds };
    room.follow(this.questions.updateTiming(update), (answer) => {
      // The server counts the minutes by itself, so a report that is lost is nothing to tell.
      if (isOk(answer) || isSilent(answer)) return;
      this.utils.showAlert('提示', answer.msg);
      // The one refusal that ends the lesson.
      if (answer.msg === NO_MONEY_TEXT) room.after(NO_MONEY_EXIT_MS, () => room.onExit(true, NO_MONEY_TEXT));
    });
  }

  private isBilled(): boolean {
    return this.subject.callType === 'answer' && this.subject.side() === 'asker';
  }
}

function billingPointsBy(count: number): number {
  return Math.floor((count - FIRST_BILLING_POINT) / 60) + 1;
}
