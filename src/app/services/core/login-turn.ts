import { signal } from '@angular/core';

const turn = signal(0);

/** Counts up when the login ends, is refused or gets another token. What was asked in an earlier turn gets no answer. */
export const loginTurn = turn.asReadonly();

export function endLoginTurn(): void {
  turn.update((count) => count + 1);
}
