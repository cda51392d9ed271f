/*
 * Checks the permissions once the page is entered, then opens an outgoing call screen, sends the
 * call signal and starts a countdown. The call ends when that screen is over, when the time runs
 * out, or when the user hangs up or leaves. All these ways meet in one closing step that takes
 * effect once, so they may follow one another in any order.
 */
import { Component, DestroyRef, computed, inject, input, signal } from '@angular/core';
import { CountdownRingComponent } from '@/components/countdown-ring/countdown-ring.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import type { CallKinds } from '@/records/call';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { CallScreens, type CallScreen } from '@/services/push/call-screens';
import { CallSignals } from '@/services/push/call-signals';
import { LiveRooms } from '@/services/push/live-rooms';
import { Utils } from '@/services/utils/utils';
import { Countdown } from '@/shared/countdown';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';

/**
 * Both the length of the ringing and the full circle of the ring.
 */
const CALL_SECONDS = 30;

/** Whom to call, and about what. */
export interface Callee {
  userId: string;
  userName?: string;
  avatar?: string;
  kinds?: CallKinds | '';
  labelCode?: string;
  questionId?: string;
}

/** Rings another user. Their answer arrives as a push, which ends this screen. */
@Component({
  selector: 'app-call',
  imports: [CountdownRingComponent, DefaultAvatarPipe],
  host: { class: 'whole-window' },
  template: `
    <img class="avatar" alt="" [src]="data().avatar | defaultAvatar" />
    @if (data().userName; as name) {
      <h2 class="ellipsis">{{ name }}</h2>
    }
    <button (click)="hangup()">
      <app-countdown-ring [seconds]="seconds()" [total]="total">挂断</app-countdown-ring>
    </button>
  `,
  styleUrl: './call.page.scss',
})
export default class CallPage {
  private readonly native = inject(NativeService);
  private readonly rooms = inject(LiveRooms);
  private readonly screens = inject(CallScreens);
  private readonly signals = inject(CallSignals);
  private readonly exit = new PageExit<false>();
  private readonly countdown = new Countdown();

  readonly data = input.required<Callee>();

  /** Missing until the call has begun. */
  private readonly screen = signal<CallScreen | undefined>(undefined);
  /**
   * Also tells a call that is still waiting for permissions not to begin.
   */
  private isClosed = false;

  protected readonly total = CALL_SECONDS;
  /**
   * Undefined until the call has begun, so that the ring doesn't show a countdown that hasn't
   * started.
   */
  protected readonly seconds = computed(() => this.screen() && this.countdown.seconds());

  constructor() {
    // Closed in any other way, as by the back button, the call must not ring on.
    inject(DestroyRef).onDestroy(() => this.hangup());
    onScreen({ entered: () => this.begin() });
  }

  protected hangup(): void {
    const screen = this.screen();
    // A call that is already over, as after an answer, needs no signal to the other side. This
    // also makes a second run harmless, such as the one when the page is destroyed after hanging
    // up.
    if (screen && this.screens.isOpen(screen)) {
      const { userId, questionId, labelCode } = this.data();
      this.signals.hangUp(userId, { questionId, labelCode });
      this.screens.close(screen);
    }
    this.close();
  }

  private async begin(): Promise<void> {
    // The user may hang up or go back while this waits. There is no screen to close yet, so the
    // flag alone keeps the call from starting afterwards.
    if (!(await hasLessonPermissions(this.native))) this.close();
    if (!this.isClosed) this.call();
  }

  private call(): void {
    const { userId, questionId, labelCode, kinds } = this.data();
    const screen = this.screens.open('outgoing', userId);
    // From here on hanging up has a call to end, and the seconds are shown.
    this.screen.set(screen);
    // Covers an end that comes from elsewhere, such as the push with the answer.
    void screen.over.then(() => this.close());
    const call = { code: 'call', questionId, labelCode, kinds, os: Utils.getCurrentOsName() } as const;
    // The last argument lets the sender ask whether this call is still open.
    void this.signals.send(userId, call, () => this.screens.isOpen(screen));
    // Unanswered for 30 seconds, the call ends as if the user had hung up.
    this.countdown.start(CALL_SECONDS, () => this.hangup());
    this.rooms.prepare();
  }

  private close(): void {
    // Hanging up closes the screen, whose end may lead here again, and so does the page's
    // destruction. The page must be left just once.
    if (this.isClosed) return;
    this.isClosed = true;
    void this.exit.leave(false);
  }
}
