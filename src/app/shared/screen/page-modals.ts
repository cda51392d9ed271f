import { DOCUMENT, Injectable, inject, signal } from '@angular/core';
import { WITHDRAWN } from '@/services/core/covers';

/** The modals that hold a page, in which anything may have been changed. */
const PAGE_MODAL = '.middle-modal, .simulator-modal, .autoscreen-modal';

/** Knows which modals cover a page, and when one that held a page has closed. */
@Injectable({ providedIn: 'root' })
export class PageModals {
  private readonly document = inject(DOCUMENT);
  /** A closed one stays in the document for a moment. */
  private readonly gone = new WeakSet<Element>();
  private readonly counts = signal({ all: 0, pages: 0 });

  /** How many modals have closed so far, and how many of them held a page. */
  readonly closed = this.counts.asReadonly();

  constructor() {
    const note = ({ target }: Event) => {
      const modal = target as Element;
      if (this.gone.has(modal)) return;
      this.gone.add(modal);
      const isPage = modal.matches(PAGE_MODAL);
      this.counts.update(({ all, pages }) => ({ all: all + 1, pages: pages + Number(isPage) }));
    };
    this.document.addEventListener('ionModalDidDismiss', note);
    // One that makes way for a page slides away beside it, and would have that page read twice.
    this.document.addEventListener('ionModalWillDismiss', (event) => {
      if ((event as CustomEvent<{ role?: string }>).detail.role === WITHDRAWN) note(event);
    });
  }

  cover(element: Element): boolean {
    return [...this.document.querySelectorAll('ion-modal')].some((modal) => {
      const isAbove = element.compareDocumentPosition(modal) & Node.DOCUMENT_POSITION_FOLLOWING;
      return isAbove && !modal.contains(element) && !this.gone.has(modal);
    });
  }
}
