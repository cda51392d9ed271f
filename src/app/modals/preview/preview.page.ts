import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { close } from 'ionicons/icons';
import { ZoomViewComponent } from '@/components/zoom-view/zoom-view.component';
import type { PreviewData } from '@/services/media/media-item';
import { PageExit } from '@/shared/page-exit';

/** Shows a picture over the whole screen. */
@Component({
  selector: 'app-preview',
  imports: [IonIcon, ZoomViewComponent],
  template: `
    <app-zoom-view><img [src]="current().url" alt="" /></app-zoom-view>
    <button type="button" class="icon-button" aria-label="关闭" (click)="exit.leave()">
      <ion-icon [icon]="close" />
    </button>
  `,
  styles: `
    :host {
      background: var(--velko-room);
      color: var(--velko-room-text);
    }
    app-zoom-view {
      flex: 1;
    }
  `,
})
export default class PreviewPage {
  protected readonly exit = new PageExit();
  protected readonly close = close;

  readonly data = input.required<PreviewData>();

  protected readonly current = computed(() => this.data().current ?? this.data().list[0]);
}
