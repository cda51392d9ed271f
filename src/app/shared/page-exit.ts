import { DestroyRef, inject } from '@angular/core';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { PageLinks } from './page-link';

/** The way out of the screen that creates it, whether that is a modal or a routed page. */
export class PageExit<Result = void> {
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);
  private readonly modal = inject(IonModalToken, { optional: true });
  private readonly outlet = inject(IonRouterOutlet, { optional: true });

  readonly isModal = !!this.modal;

  /** Closes the screen's own modal, whatever lies above it, or goes back. */
  async leave(result?: Result): Promise<void> {
    // An answer may arrive after the user has left; going back then would take the page beneath away.
    if (this.life.destroyed) return;
    await (this.modal ? this.modal.dismiss(result) : this.links.back(this.outlet));
  }
}
