import { DestroyRef, ElementRef, inject } from '@angular/core';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { PageLinks } from '@/services/core/page-link';

/** The way out of the screen that creates it, whether that is a modal or a routed page. */
export class PageExit<Result = void> {
  private readonly life = inject(DestroyRef);
  private readonly links = inject(PageLinks);
  private readonly modal = inject(IonModalToken, { optional: true });
  private readonly outlet = inject(IonRouterOutlet, { optional: true });
  private isShown = true;

  readonly isModal = !!this.modal;

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
    if (this.modal || !this.outlet || !host) return;
    const changes = this.outlet.stackWillChange.subscribe(({ enteringView }) => {
      // A projected part may not be in its page yet when that is first shown.
      if (!host.isConnected) return;
      this.isShown = enteringView.element.contains(host);
    });
    this.life.onDestroy(() => changes.unsubscribe());
  }

  /** Closes the screen's own modal, whatever lies above it, or goes back. */
  async leave(result?: Result): Promise<void> {
    // An answer may arrive while or after the user leaves; going back then would take another page away.
    if (this.life.destroyed || !this.isShown) return;
    if (this.modal) await this.modal.dismiss(result);
    else await this.links.back();
  }
}
