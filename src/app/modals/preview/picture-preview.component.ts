import { Component, input, linkedSignal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { imageOutline } from 'ionicons/icons';
import { startWith, switchMap } from 'rxjs';
import { ZoomViewComponent } from '@/components/zoom-view/zoom-view.component';
import { turnedForWindow } from '@/services/utils/pictures';

/** A picture to zoom into. */
@Component({
  selector: 'app-picture-preview',
  imports: [IonIcon, IonSpinner, ZoomViewComponent],
  templateUrl: './picture-preview.component.html',
  styleUrl: '../_dark-view.scss',
})
export class PicturePreviewComponent {
  protected readonly imageOutline = imageOutline;

  readonly url = input.required<string>();

  protected readonly state = linkedSignal<string, 'loading' | 'shown' | 'failed'>({
    source: this.url,
    computation: () => 'loading',
  });
  protected readonly source = toSignal(
    toObservable(this.url).pipe(switchMap((url) => turnedForWindow(url).pipe(startWith('')))),
  );
}
