import { DOCUMENT, DestroyRef, ElementRef, computed, inject, signal, type Signal } from '@angular/core';

/** Whether the component that asks is on screen. Ionic keeps covered pages alive, and tells only the pages themselves. */
export function pagePresence(): Signal<boolean> {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const document = inject(DOCUMENT);
  const life = inject(DestroyRef);
  /** The pages around the component that are covered: its own, or the tab shell around that. */
  const covered = signal<Node[]>([]);

  // The events that announce a change also come for a swipe that is given up.
  for (const name of ['ionViewDidLeave', 'ionViewDidEnter']) {
    const note = ({ target }: Event) => {
      if (!(target instanceof Node) || !target.contains(host)) return;
      covered.update((pages) => (name === 'ionViewDidLeave' ? [...pages, target] : pages.filter((p) => p !== target)));
    };
    document.addEventListener(name, note, true);
    life.onDestroy(() => document.removeEventListener(name, note, true));
  }
  return computed(() => !covered().length);
}
