/*
 * Counts a phase down and derives the clock text and the fill from a few signals: the lengths, the
 * current phase, whether it runs, and the countdown's seconds. When a phase runs out, its callback
 * switches the phase, starts the next countdown and then tells the owner. While the timer is
 * stopped, the clock shows the full length of the current phase.
 */
import { computed, signal } from '@angular/core';
import { Countdown } from '@/shared/countdown';

export type Phase = 'Session' | 'Break!';

const FILL_COLORS: Record<Phase, string> = { Session: '#99CC00', 'Break!': '#FF4444' };
const ENDED_FILL = { percent: 100, color: '#333333' };

/** Such as "4:59" or "1:05:00". */
function secondsToHms(total: number): string {
  // 3900 seconds give 1, 5 and 0, so "1:05:00"; 299 give 0, 4 and 59, and without hours the
  // minutes lead, unpadded: "4:59".
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  const [first, ...rest] = hours ? [hours, minutes, seconds] : [minutes, seconds];
  return [first, ...rest.map((part) => String(part).padStart(2, '0'))].join(':');
}

/** Work and breaks in turn, until it is stopped. There is no pause: a start begins the phase anew. */
export class StudyTimer {
  private readonly countdown = new Countdown();

  /** In minutes. */
  readonly lengths = signal<Record<Phase, number>>({ Session: 25, 'Break!': 5 });
  readonly sessionName = signal<Phase>('Session');
  readonly isRunning = signal(false);
  /** Shown until the first second of a phase has passed. */
  private readonly formerFill = signal({ percent: 0, color: FILL_COLORS.Session });

  private readonly fullSecs = computed(() => 60 * this.lengths()[this.sessionName()]);
  /**
   * One less than the countdown, which starts a second above the phase's length.
   */
  private readonly secs = computed(() => (this.isRunning() ? this.countdown.seconds() - 1 : this.fullSecs()));
  readonly timeLeft = computed(() => secondsToHms(this.secs()));
  readonly fill = computed(() => {
    const percent = 100 - (100 * this.secs()) / this.fullSecs();
    // Zero percent means that no second has passed, so the last fill stays until then.
    return percent ? { percent, color: FILL_COLORS[this.sessionName()] } : this.formerFill();
  });

  constructor(private readonly onPhaseEnd: () => void) {}

  changeLength(phase: Phase, minutes: number): void {
    // During a break the session's length is fixed, though the break's own may change while
    // stopped.
    if (this.isRunning() || (phase === 'Session' && this.sessionName() === 'Break!')) return;
    // At least one minute remains, as 25 - 30 gives 1, which also keeps the fill from dividing by
    // zero.
    this.lengths.update((lengths) => ({ ...lengths, [phase]: Math.max(1, lengths[phase] + minutes) }));
  }

  toggleTimer(): void {
    // Must come before the flip, because the fill depends on whether the timer runs.
    this.formerFill.set(this.fill());
    this.isRunning.update((isRunning) => !isRunning);
    if (this.isRunning()) this.startPhase();
    else this.countdown.stop();
  }

  /** One second more, for which "0:00" stands. */
  private startPhase(): void {
    this.countdown.start(this.fullSecs() + 1, () => {
      this.formerFill.set(ENDED_FILL);
      // The phase changes before the restart, which reads the new phase's length.
      this.sessionName.update((phase) => (phase === 'Session' ? 'Break!' : 'Session'));
      this.startPhase();
      this.onPhaseEnd();
    });
  }
}
