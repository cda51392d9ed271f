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

  start(canBecomeTask: boolean): void {
    this.assignment.set(canBecomeTask ? 'publishLater' : 'cancelLater');
    this.enter('dialog', () => {
      if (canBecomeTask) return this.enter('assignment', () => this.appointPost());
      this.actions.goOnUnseen();
      this.enterBackground();
    });
  }

  /** Confirms the choice. */
  appointPost(): void {
    if (this.phase() !== 'assignment') return;
    if (this.assignment() === 'publishNow') this.actions.publish();
    else this.enterBackground();
  }

  stop(): void {
    this.countdown.stop();
    this.current.set('idle');
  }

  private enterBackground(): void {
    this.enter('background', this.assignment() === 'publishLater' ? this.actions.publish : this.actions.cancel);
  }

  private enter(phase: keyof typeof PHASE_SECONDS, onEnd: () => void): void {
    this.current.set(phase);
    this.countdown.start(PHASE_SECONDS[phase], onEnd);
  }
}
