import { computed, signal } from '@angular/core';
import { Countdown } from '../countdown';

export const PHASE_SECONDS = { dialog: 60, assignment: 10, background: 540 };

export type Phase = 'idle' | keyof typeof PHASE_SECONDS;

/** What becomes of a question that nobody takes: a task at once, or after the background search a task or nothing. */
export type Assignment = 'publishNow' | 'publishLater' | 'cancelLater';

export interface PhaseActions {
  publish: () => void;
  cancel: () => void;
  /** The dialog has given way to the background without a choice in between. */
  goOnUnseen: () => void;
}

/** The clock of a search: a dialog, the choice of what shall become of the question, and the background. */
export class DispatchPhases {
  private readonly countdown = new Countdown();
  private readonly current = signal<Phase>('idle');

  readonly phase = this.current.asReadonly();
  readonly seconds = computed(() => (this.phase() === 'idle' ? 0 : this.countdown.seconds()));
  readonly assignment = signal<Assignment>('cancelLater');

  constructor(private readonly actions: PhaseActions) {}

  /** One that began some time ago goes on where it would be by now. */
  start(canBecomeTask: boolean, start = Date.now(), assignment?: Assignment): void {
    this.assignment.set(assignment ?? (canBecomeTask ? 'publishLater' : 'cancelLater'));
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
    this.current.set('idle');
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
