import { computed, signal } from '@angular/core';
import { loginTurn } from '@/services/core/login-turn';

/**
 * Lets a button act once: taps are ignored while the work of an earlier one runs. When the login ends or changes the
 * gate opens, because that work may wait for an answer that never comes.
 */
export class OneAtATime {
  private readonly runningInTurn = signal<number | null>(null);

  readonly busy = computed(() => this.runningInTurn() === loginTurn());

  async run<T>(work: () => Promise<T>): Promise<T | undefined> {
    if (this.busy()) return undefined;
    const turn = loginTurn();
    this.runningInTurn.set(turn);
    try {
      return await work();
    } finally {
      if (this.runningInTurn() === turn) this.runningInTurn.set(null);
    }
  }
}
