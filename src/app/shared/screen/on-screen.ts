import {
  DOCUMENT,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  signal,
  untracked,
  type Signal,
} from '@angular/core';
import { Engagement, type Engages } from '@/services/core/engagement';
import { GlobalData } from '@/services/core/global-data';
import { PageModals } from './page-modals';

/** Whoever notes a change mostly leaves right after. What that covers need not read before it is uncovered again. */
const SETTLE_MS = 300;

/** What a page, or a part of one, does by itself while its user comes and goes. */
export interface OnScreen {
  /** What it is about: its query or an id. Once that says something else, the page counts as shown anew. */
  about?: () => unknown;
  /** Stands for both `shown` and `changed`. */
  read?: () => unknown;
  /** Runs whenever it comes on screen, before it stands still. Here it reads what it shows. */
  shown?: () => unknown;
  /** Reads again what may be out of date: `isFlash` was set, or a modal that held a page above this one has closed. */
  changed?: () => unknown;
  /** Runs once the page stands still. */
  entered?: () => unknown;
  /** Begins what runs only while on screen, and answers the way to end it. */
  running?: () => (() => void) | void;
  /** Like `running`, for what two pages can't have at once, a microphone for one: only for a page itself. */
  holding?: () => (() => void) | void;
  /** Whether its user is at something from which no message may tear her away. */
  engages?: Engages;
  /** Whether something that isn't kept goes with its modal. Left out, that is so while it engages her. */
  loses?: () => boolean;
}

/**
 * For the constructor of a page or of one of its parts: the one place that knows when it is seen. Ionic keeps covered
 * pages alive, tells only the pages themselves, and enters none again for a modal that closes or for another query.
 * A single function is its `read`.
 */
export function onScreen(does: OnScreen | (() => unknown)): void {
  const options: OnScreen = typeof does === 'function' ? { read: does } : does;
  const { about, read, shown = read, changed = read, entered, running, holding, engages, loses } = options;
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const document = inject(DOCUMENT);
  const engagement = inject(Engagement);
  const globalData = inject(GlobalData);
  const life = inject(DestroyRef);
  const modals = inject(PageModals);
  const subject = computed(() => JSON.stringify(about?.()));
  const returns = signal(0);

  function listen(name: string, note: (page: Node) => void): void {
    const listener = ({ target }: Event) => target instanceof Node && target.contains(host) && note(target);
    document.addEventListener(name, listener, true);
    life.onDestroy(() => document.removeEventListener(name, listener, true));
  }

  /** The pages around it that are covered: its own, or the tab shell around that. */
  function coveredSince(leaving: string): Signal<readonly Node[]> {
    const pages = signal<readonly Node[]>([]);
    listen(leaving, (page) => pages.update((others) => [...others, page]));
    listen('ionViewDidEnter', (page) => {
      if (pages().includes(page)) pages.update((others) => others.filter((other) => other !== page));
    });
    return pages;
  }

  /** The effects of a covered page don't run, so leaving has to end it. */
  function runWhile(start: () => (() => void) | void, leaving: string, mayStart = () => true): void {
    const covered = coveredSince(leaving);
    let stop: (() => void) | void;
    const end = () => {
      stop?.();
      stop = undefined;
    };
    listen(leaving, end);
    effect((onCleanup) => {
      subject();
      if (mayStart() && !covered().length) stop = untracked(start);
      onCleanup(end);
    });
  }

  const covered = coveredSince('ionViewDidLeave');
  listen('ionViewWillEnter', (page) => covered().includes(page) && returns.update((count) => count + 1));

  /** How much has changed elsewhere that the page may show. */
  const changes = () => globalData.changes() + modals.closed().pages;
  let seen = untracked(changes);

  if (shown)
    effect(() => {
      returns();
      subject();
      untracked(() => {
        if (shown === changed) seen = changes();
        shown();
      });
    });

  if (changed) {
    let [knownReturns, knownClosed] = [0, untracked(modals.closed).pages];
    effect((onCleanup) => {
      // What changes while the page is on its way in is read once it stands.
      covered();
      // Also a modal that held no page may have hidden this one.
      const { pages } = modals.closed();
      const [isReturn, hasClosed] = [knownReturns !== returns(), knownClosed !== pages];
      [knownReturns, knownClosed] = [returns(), pages];
      if (changes() === seen) return;
      const read = () =>
        untracked(() => {
          // What is covered by now reads when it is uncovered, be it only by one of several modals: a tablet shows it
          // around the others. And a modal may have ended the login.
          const isCovered = (!isReturn && covered().length) || (!hasClosed && modals.cover(host));
          if (isCovered || !globalData.userProfile().token) return;
          seen = changes();
          changed();
        });
      if (isReturn) return read();
      const timer = setTimeout(read, SETTLE_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }

  // The shell around a page enters by itself.
  if (entered) listen('ionViewDidEnter', (page) => page === host.closest('.ion-page') && entered());
  if (running) runWhile(running, 'ionViewDidLeave');
  if (engages) runWhile(() => engagement.begin(engages, host, loses), 'ionViewDidLeave');
  if (holding) {
    // A new page is there before the one that it covers has let go.
    const isAnnounced = signal(false);
    listen('ionViewWillEnter', () => isAnnounced.set(true));
    runWhile(holding, 'ionViewWillLeave', isAnnounced);
  }
}
