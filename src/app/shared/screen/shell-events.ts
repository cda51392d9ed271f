import { ElementRef, inject } from '@angular/core';
import type { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/**
 * For the constructor of a shell. When a page opens above a shell or closes again, Ionic tells the shell alone;
 * this passes it on to the page inside, which would otherwise never reload on the way back.
 */
export function forwardPageEvents(outlet: () => IonRouterOutlet): void {
  const shell = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const shown = () => outlet().getLastRouteView(outlet().getActiveStackId())?.element;
  let covered: HTMLElement | undefined;

  shell.addEventListener('ionViewWillLeave', () => (covered = shown()));
  shell.addEventListener('ionViewWillEnter', () => {
    // A way back that ends on another page is a change inside the shell, and Ionic announces that itself.
    if (covered !== shown()) covered = undefined;
  });
  for (const type of ['ionViewWillLeave', 'ionViewDidLeave', 'ionViewWillEnter', 'ionViewDidEnter']) {
    shell.addEventListener(type, () => covered?.dispatchEvent(new CustomEvent(type)));
  }
}
