import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

export const BLOCKING_OVERLAYS = 'ion-modal, ion-alert, ion-loading, ion-action-sheet, ion-popover';
/** The role of an overlay that closes because its opener wants it no more. */
export const WITHDRAWN = 'withdrawn';
/** The code of every key that an input method takes. Safari says so even of the last one, when `isComposing` is over. */
const INPUT_METHOD_KEY = 229;

/** Something that lies above a page, and that "back" closes instead of leaving the page. */
export interface Cover {
  element: Element;
  close: () => unknown;
  /** For a dialog within a page: it covers nothing while another page is shown. */
  address?: string;
}

/** The router keeps a page whose query alone changes. */
export function isSamePage(address: string, other: string): boolean {
  return address.split('?')[0] === other.split('?')[0];
}

/** Knows what covers the page. The kit's overlays announce themselves; a dialog within a page uses `appBack`. */
@Injectable({ providedIn: 'root' })
export class Covers {
  private covers: Cover[] = [];
  /** The screens that the user has opened and that are not there yet, each with the way to call it off. */
  readonly arriving = new Map<string, AbortController>();

  readonly changes = new Subject<void>();

  constructor() {
    document.addEventListener('willPresent', ({ target }) => this.addOverlay(target as HTMLIonModalElement));
    document.addEventListener('willDismiss', ({ target }) => this.remove(target as Element));
    // An Escape that only gives up an input method's word would close the overlay, and its form would be lost.
    const keepOpen = (event: KeyboardEvent) =>
      event.key === 'Escape' && event.keyCode === INPUT_METHOD_KEY && event.stopPropagation();
    document.addEventListener('keydown', keepOpen, true);
  }

  /** What covers the page of this address, the top one last. */
  above(page: string): Cover[] {
    return this.covers.filter(({ address = page }) => address === page);
  }

  add(cover: Cover): void {
    // A modal announces itself only after the dialogs that it opens with.
    const within = this.covers.filter(({ element }) => cover.element.contains(element));
    this.covers = [...this.covers.filter((other) => !within.includes(other)), cover, ...within];
    this.changes.next();
  }

  remove(gone: Element): void {
    // What lay within it goes with it.
    this.covers = this.covers.filter(({ element }) => !gone.contains(element));
    this.changes.next();
  }

  /** A page that is kept keeps its open dialogs. */
  followQuery(from: string, to: string): void {
    if (!isSamePage(from, to)) return;
    for (const cover of this.covers) if (cover.address === from) cover.address = to;
  }

  /** Answers whether there was something to close. */
  async closeTop(page: string): Promise<boolean> {
    if (this.callOff()) return true;
    const top = this.above(page).at(-1);
    await top?.close();
    return !!top;
  }

  private callOff(): boolean {
    const wish = [...this.arriving.values()].at(-1);
    wish?.abort();
    return !!wish;
  }

  private addOverlay(element: HTMLIonModalElement): void {
    // A loading indicator closes by itself, and often just as a page changes.
    if (!element.matches(BLOCKING_OVERLAYS) || element.matches('ion-loading')) return;
    // One that went with its page has not said so, and would swallow every "back".
    const close = () => (element.isConnected ? element.dismiss(undefined, 'backdrop') : this.remove(element));
    this.add({ element, close });
  }
}
