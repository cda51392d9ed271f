import { Component, computed, input, linkedSignal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertOutline, closeOutline, mic } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import type { PreviewData } from '@/services/media/media-item';
import { getCurrentOS } from '@/services/core/device';
import { isWebAddress } from '@/services/utils/page';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';
import { DocumentPreviewComponent } from './document-preview.component';
import { PicturePreviewComponent } from './picture-preview.component';
import { PlayerPreviewComponent } from './player-preview.component';

/** Shows pictures, sounds, videos and documents over the whole screen, one at a time. */
@Component({
  selector: 'app-preview',
  imports: [DefaultPicPipe, DocumentPreviewComponent, IonIcon, PicturePreviewComponent, PlayerPreviewComponent],
  host: { class: 'whole-window' },
  templateUrl: './preview.page.html',
  styleUrl: './preview.page.scss',
})
export default class PreviewPage {
  protected readonly exit = new PageExit();
  protected readonly icons = { alertOutline, closeOutline, mic };
  protected readonly isTablet = getCurrentOS().isTablet;

  readonly data = input.required<PreviewData>();

  private readonly player = viewChild(PlayerPreviewComponent);
  /** Other users wrote these addresses: only those of the web are ever loaded. */
  protected readonly list = computed(() => this.data().list.filter(({ url }) => isWebAddress(url)));
  protected readonly current = linkedSignal(() => {
    const { current } = this.data();
    return isWebAddress(current?.url) ? current : this.list().at(0);
  });

  constructor() {
    onScreen({ holding: () => () => this.player()?.pause() });
  }
}
