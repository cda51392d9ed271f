import { HashLocationStrategy, type LocationChangeListener } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { Subject, concatMap, fromEvent } from 'rxjs';
import { Covers, isSamePage } from './covers';
import { noteFailure } from './missing-code';

/** A move through the browser's entries that has not arrived by then was taken by a frame. */
const TRAVEL_MS = 1000;

/** What is stored with a browser's entry: the pages up to it, and its place. Those of covers lie beyond the pages. */
interface EntryState {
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
 * Keeps three histories in line, so that each "back" undoes one step that the user sees:
 *
 * 1. `pages`: those that the user has come through, as the router names them. None stands there twice.
 * 2. `covers`: what lies above the last page. It has no address, but "back" has to close it first.
 * 3. `entries`: the browser's own. Only they get its "back" and "forward", and only they outlive a reload.
 *
 * The app changes the first two at once. `align` then gives the browser one entry for each page and each cover, which
 * takes a while where it has to go back. If the user moves through the entries instead, `onMove` has the app follow.
 */
@Injectable({ providedIn: 'root' })
export class AppHistory extends HashLocationStrategy {
  private readonly covers = inject(Covers);
  private pages = (history.state as EntryState | null)?.pages ?? [super.path()];
  /** The addresses up to the current entry; null for one that the app has not written. */
  private entries = addressesUpTo(history.state) ?? [null];
  /** The app's own way back through the entries, while the browser is on it. */
  private travel?: { to: number; timer: ReturnType<typeof setTimeout> };
  private readonly moves = new Subject<HistoryMove>();
  private unansweredMoves = 0;

  /** While set, the next address takes the place of the current one, whose page is being left for good. */
  isReturning = false;

  override path(): string {
    return this.pages.at(-1) ?? '';
  }

  /** The address of the page beneath, which outlives a reload while the page itself doesn't. */
  get beneath(): string | undefined {
    return this.pages.findLast((address) => !isSamePage(address, this.path()));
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
      const former = this.entries;
      this.endTravel();
      this.entries = addressesUpTo(state) ?? [...former, null];
      const steps = this.entries.length - former.length;
      if (!state?.pages) {
        this.pages = this.entries.map((address) => address ?? super.path());
        tellRouter({ type: 'popstate', state: null });
      } else if (steps && !isOwnTravel) this.noteMove(state, steps);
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

  private noteMove({ pages }: EntryState, steps: number): void {
    this.unansweredMoves++;
    // A cover that came while the browser was on its way back was not meant, but lies on that way too.
    const isWithinPage = steps < 0 && pages.length === this.pages.length;
    this.moves.next({ steps: isWithinPage ? -1 : steps, accept: () => (this.pages = pages).at(-1) ?? '' });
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
    const differs = wanted.findIndex((address, at) => address !== this.entries[at]);
    const from = differs < 0 ? wanted.length : differs;
    const to = Math.min(from, wanted.length - 1);
    if (to < this.entries.length - 1) return this.travelTo(to);
    for (let at = from; at < wanted.length; at++) {
      const state: EntryState = { pages: this.pages.slice(0, at + 1), at };
      if (at < this.entries.length) super.replaceState(state, '', wanted[at], '');
      else super.pushState(state, '', wanted[at], '');
    }
    this.entries = wanted;
  }

  private travelTo(to: number): void {
    const giveUp = () => {
      this.endTravel();
      this.entries = [...this.entries.slice(0, to), null];
      this.align();
    };
    this.travel = { to, timer: setTimeout(giveUp, TRAVEL_MS) };
    this.historyGo(to + 1 - this.entries.length);
  }

  private endTravel(): void {
    clearTimeout(this.travel?.timer);
    this.travel = undefined;
  }
}

function addressesUpTo(state: EntryState | null): (string | null)[] | undefined {
  return state?.pages && Array.from({ length: state.at + 1 }, (_, at) => state.pages[at] ?? state.pages.at(-1));
}
