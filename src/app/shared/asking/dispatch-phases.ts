import { computed, signal } from '@angular/core';
import { Countdown } from '../countdown';

export const PHASE_SECONDS = { dialog: 60, assignment: 10, background: 540 };

export type Phase = 'idle' | keyof typeof PHASE_SECONDS;

/** What becomes of a question that nobody takes: a task at once, or after the background search a task or nothing. */
export type Assignment = 'publishNow' | 'publishLater' | 'cancelLater';

/** What a search's clock needs to go on after a reload. */
export interface SearchClock {
  /** When the question was asked, in milliseconds since 1970. */
  start: number;
  canBecomeTask: boolean;
  /** The user's choice, if there has been one. */
  assignment?: Assignment;
}

export interface PhaseActions {
  publish: () => void;
  cancel: () => void;
  /** The dialog has given way to the background without a choice in between. */
  goOnUnseen: () => void;
}

/** The clock of a search: a dialog, the choice of what shall become of the question, and the background. */
export class DispatchPhases {
  private readonly countdown = new Countdown();
  private readonly begun = signal<SearchClock | undefined>(undefined);
  private readonly current = signal<keyof typeof PHASE_SECONDS>('dialog');

  readonly phase = computed<Phase>(() => (this.begun() ? this.current() : 'idle'));
  readonly seconds = computed(() => (this.phase() === 'idle' ? 0 : this.countdown.seconds()));
  readonly assignment = signal<Assignment>('cancelLater');
  /** Missing while idle. */
  readonly clock = computed((): SearchClock | undefined => {
    const begun = this.begun();
    return begun && { ...begun, assignment: this.assignment() };
  });

  constructor(private readonly actions: PhaseActions) {}

  /** One that began some time ago goes on where it would be by now. */
  start(clock: SearchClock): void {
    const { start, canBecomeTask, assignment = canBecomeTask ? 'publishLater' : 'cancelLater' } = clock;
    this.begun.set(clock);
    this.assignment.set(assignment);
    this.enter('dialog', start, (end) => {
      if (canBecomeTask) return this.enter('assignment', end, (end) => this.appointPost(end));
      this.actions.goOnUnseen();
      this.enterBackground(end);
    });
  }

  /** Confirms the choice. */
  appointPost(time = Date.now()): void {
    if (this.phase() !== 'assignment') return;
    if (this.assignment() === 'publishNow') this.actions.publish();
    else this.enterBackground(time);
  }

  stop(): void {
    this.countdown.stop();
    this.begun.set(undefined);
  }

  private enterBackground(start: number): void {
    this.enter('background', start, this.assignment() === 'publishLater' ? this.actions.publish : this.actions.cancel);
  }

  /** A phase starts when the one before was due to end: a phone that has slept must not outwait the server. */
  private enter(phase: keyof typeof PHASE_SECONDS, start: number, onEnd: (end: number) => void): void {
    const end = start + PHASE_SECONDS[phase] * 1000;
    this.current.set(phase);
    this.countdown.start((end - Date.now()) / 1000, () => onEnd(end));
  }
}
