import { DOCUMENT, DestroyRef, ElementRef, effect, inject, signal } from '@angular/core';

/**
 * Runs `start` whenever the calling component comes on screen or a signal that `start` reads changes, and what it
 * answers when that time is over. Ionic keeps covered pages alive, and tells only the pages themselves.
 */
export function whileShown(start: () => (() => void) | void): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const document = inject(DOCUMENT);
  const life = inject(DestroyRef);
  /** The pages around the component that are covered: its own, or the tab shell around that. */
  const covered = signal<Node[]>([]);
  let stop: (() => void) | void;

  function end(): void {
    stop?.();
    stop = undefined;
  }

  function listen(name: string, note: (page: Node) => void): void {
    const listener = ({ target }: Event) => target instanceof Node && target.contains(host) && note(target);
    document.addEventListener(name, listener, true);
    life.onDestroy(() => document.removeEventListener(name, listener, true));
  }

  // Not the events that announce a change: those also come for a swipe that is given up.
  listen('ionViewDidLeave', (page) => {
    covered.update((pages) => [...pages, page]);
    // The effects of a covered page don't run.
    end();
  });
  listen('ionViewDidEnter', (page) => {
    if (covered().includes(page)) covered.update((pages) => pages.filter((other) => other !== page));
  });
  effect((onCleanup) => {
    if (!covered().length) stop = start();
    onCleanup(end);
  });
}
