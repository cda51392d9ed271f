import { Injectable } from '@angular/core';

/** The most that anything waits for them. */
const PATIENCE_MS = 2000;

/** The cards that a start is for. Heavy code that no screen needs yet lets them pass. */
@Injectable({ providedIn: 'root' })
export class FirstCards {
  private arrival?: Promise<void>;
  private end?: () => void;

  /** For a shell whose pages open with cards. */
  expect(): void {
    this.arrival ??= new Promise((resolve) => {
      this.end = resolve;
      setTimeout(resolve, PATIENCE_MS);
    });
  }

  /** For a list that has its rows, or won't get any. They are on screen with the next frame. */
  noteArrival(): void {
    const { end } = this;
    this.end = undefined;
    if (end) requestAnimationFrame(() => setTimeout(end));
  }

  /** Resolves at once where none are expected. */
  async wait(): Promise<void> {
    await this.arrival;
  }
}
