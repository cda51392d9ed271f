import { DOCUMENT, ElementRef, computed, effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import { GlobalData } from '@/services/core/global-data';
import { NativeService } from '@/services/native/native.service';
import { ReloadWatch } from '@/shared/lists/reload-watch';

/** The modals that hold a page, in which anything may have been changed. */
const PAGE_MODAL = 'ion-modal:is(.middle-modal, .simulator-modal)';

/** The query of a workspace's address. */
export interface WorkspaceQuery {
  reload?: string;
  /** A question for the chat pane. It counts only together with `isFlash`. */
  relationId?: string;
}

export interface Entry extends Pick<WorkspaceQuery, 'relationId'> {
  /** Whether labels, people and profile may have changed too. */
  isFull: boolean;
}

/** For a workspace's constructor: calls `enter` whenever it comes on screen, or the last page above it has closed. */
export function onEntry(query: () => WorkspaceQuery, enter: (entry: Entry) => void): void {
  const document = inject(DOCUMENT);
  const globalData = inject(GlobalData);
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const native = inject(NativeService);
  const watch = new ReloadWatch();
  const address = computed(() => JSON.stringify(query()));
  let enteredAt: string | undefined;
  let isStale = true;

  function run(opensQuestion: boolean): void {
    const isFlagged = watch.isDue() || globalData.isFlash;
    const isFull = isStale || isFlagged || query().reload === 'true';
    globalData.isFlash = isStale = false;
    enteredAt = address();
    enter({ isFull, relationId: opensQuestion && isFlagged ? query().relationId : undefined });
  }

  function noteClosed(modal: Element): void {
    if (!modal.matches(PAGE_MODAL)) return;
    isStale = true;
    const isLast = [...document.querySelectorAll(`${PAGE_MODAL}:not(.overlay-hidden)`)].every((open) => open === modal);
    // The modal may have ended the login.
    if (isLast && !host.closest('.ion-page-hidden') && globalData.userProfile().token) run(false);
  }

  native.requestPermissions(null).subscribe();
  host.addEventListener('ionViewWillEnter', () => run(true));
  host.addEventListener('ionViewDidEnter', () => native.hideLaunchScreen());
  // Ionic doesn't enter a page again for another query.
  effect(() => address() !== enteredAt && enteredAt && untracked(() => run(true)));
  fromEvent(document, 'ionModalDidDismiss')
    .pipe(takeUntilDestroyed())
    .subscribe(({ target }) => noteClosed(target as Element));
}
