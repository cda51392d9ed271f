import { HashLocationStrategy, type LocationChangeListener } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { Subject, concatMap, fromEvent } from 'rxjs';
import { Covers } from './covers';
import { noteFailure } from './missing-code';

/** A move through the history that has not arrived by then was taken by a frame. */
const TRAVEL_MS = 1000;

/** The state of an entry, which outlives a reload: the addresses up to it, and its place. Covers lie beyond the pages. */
interface Entry {
  pages: string[];
  at: number;
}

/** The user went to another of the app's entries. */
export interface HistoryMove {
  /** Negative for "back". */
  steps: number;
  /** Takes that entry as the current one, and answers its address. */
  accept: () => string;
}

/**
 * Keeps the browser's history in the shape of the app: one entry for each page, none twice, and one for each cover.
 * The router says where it is at once; the browser, which goes back only slowly, is brought into line afterwards.
 */
@Injectable({ providedIn: 'root' })
export class AppHistory extends HashLocationStrategy {
  private readonly covers = inject(Covers);
  private pages = (history.state as Entry | null)?.pages ?? [super.path()];
  /** The address of each of the browser's entries up to the current one; null for one that the app has not written. */
  private held = addressesUpTo(history.state) ?? [null];
  private travel?: { to: number; timer: ReturnType<typeof setTimeout> };
  private readonly moves = new Subject<HistoryMove>();
  private unansweredMoves = 0;

  /** While set, the next address takes the place of the current one, whose page is being left for good. */
  isReturning = false;

  override path(): string {
    return this.pages.at(-1) ?? '';
  }

  override pushState(_state: unknown, _title: string, address: string): void {
    this.show(address, this.isReturning);
  }

  override replaceState(_state: unknown, _title: string, address: string): void {
    this.show(address, true);
  }

  /** The router hears only of addresses that were typed in. */
  override onPopState(tellRouter: LocationChangeListener): void {
    this.covers.changes.subscribe(() => this.align());
    fromEvent<PopStateEvent>(window, 'popstate').subscribe(({ state }) => {
      const isOwnTravel = !!this.travel && this.travel.to === state?.at;
      const before = this.held;
      this.endTravel();
      this.held = addressesUpTo(state) ?? [...before, null];
      const steps = this.held.length - before.length;
      if (!state?.pages) {
        this.pages = this.held.map((address) => address ?? super.path());
        tellRouter({ type: 'popstate', state: null });
      } else if (steps && !isOwnTravel) {
        this.unansweredMoves++;
        // A cover that came while the browser was on its way back was not meant, but lies on that way too.
        const isWithinPage = steps < 0 && state.pages.length === this.pages.length;
        this.moves.next({
          steps: isWithinPage ? -1 : steps,
          accept: () => (this.pages = (state as Entry).pages).at(-1) ?? '',
        });
      }
      this.align();
    });
  }

  /** Has the user's moves answered, one after the other. */
  onMove(answer: (move: HistoryMove) => Promise<unknown>): void {
    this.moves.pipe(concatMap((move) => answer(move).catch(noteFailure))).subscribe(() => {
      this.unansweredMoves--;
      this.align();
    });
  }

  private show(address: string, replaces: boolean): void {
    this.covers.followQuery(this.path(), address);
    const known = this.pages.lastIndexOf(address);
    this.pages = [...this.pages.slice(0, known >= 0 ? known : replaces ? -1 : undefined), address];
    this.align();
  }

  private align(): void {
    if (this.travel || this.unansweredMoves) return;
    const wanted = [...this.pages, ...this.covers.above(this.path()).map(() => this.path())];
    const differs = wanted.findIndex((address, at) => address !== this.held[at]);
    const from = differs < 0 ? wanted.length : differs;
    const to = Math.min(from, wanted.length - 1);
    if (to < this.held.length - 1) return this.travelTo(to);
    for (let at = from; at < wanted.length; at++) {
      const entry: Entry = { pages: this.pages.slice(0, at + 1), at };
      if (at < this.held.length) super.replaceState(entry, '', wanted[at], '');
      else super.pushState(entry, '', wanted[at], '');
    }
    this.held = wanted;
  }

  private travelTo(to: number): void {
    const giveUp = () => {
      this.endTravel();
      this.held = [...this.held.slice(0, to), null];
      this.align();
    };
    this.travel = { to, timer: setTimeout(giveUp, TRAVEL_MS) };
    this.historyGo(to + 1 - this.held.length);
  }

  private endTravel(): void {
    clearTimeout(this.travel?.timer);
    this.travel = undefined;
  }
}

function addressesUpTo(entry: Entry | null): (string | null)[] | undefined {
  return entry?.pages && Array.from({ length: entry.at + 1 }, (_, at) => entry.pages[at] ?? entry.pages.at(-1));
}
