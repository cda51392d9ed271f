import { Component, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ResolveEnd, Router } from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { GlobalData } from '@/services/core/global-data';
import { forwardPageEvents } from '@/shared/screen/shell-events';

/** The frame of the tablet layout. The workspace inside takes the whole screen, and decides the device's mode. */
@Component({
  selector: 'app-pad',
  imports: [IonRouterOutlet],
  host: { class: 'whole-window' },
  template: '<ion-router-outlet />',
})
export default class TabsPage {
  private readonly outlet = viewChild.required(IonRouterOutlet);

  constructor() {
    forwardPageEvents(this.outlet);
    const router = inject(Router);
    storeMode(router.routerState.snapshot.url);
    // Before the workspace is created, which may read the mode at once.
    router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof ResolveEnd) storeMode(event.urlAfterRedirects);
    });
  }
}

function storeMode(url: string): void {
  if (url.startsWith('/pad/')) GlobalData.setTea(url.startsWith('/pad/tea'));
}
