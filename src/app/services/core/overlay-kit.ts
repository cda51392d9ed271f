import { Injectable, inject } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { LoadingController } from '@ionic/angular/loading-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { ToastController } from '@ionic/angular/toast-controller';

/** Ionic's overlays. They are kept out of the first load: reach them through `Overlays` and `PageLinks`. */
@Injectable({ providedIn: 'root' })
export class OverlayKit {
  readonly alerts = inject(AlertController);
  readonly loadings = inject(LoadingController);
  readonly modals = new ModalController();
  readonly toasts = inject(ToastController);
}
