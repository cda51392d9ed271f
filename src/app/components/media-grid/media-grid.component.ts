import { Component, booleanAttribute, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { documentTextOutline, homeOutline, imagesOutline, play, trashOutline } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { Utils } from '@/services/utils/utils';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { AddTileComponent } from './add-tile.component';
import type { MediaDraft } from './media-draft';

/** The tiles in which a form's pictures and video are added, looked at and removed. */
@Component({
  selector: 'app-media-grid',
  imports: [AddTileComponent, DefaultPicPipe, IonIcon, UploadsComponent],
  templateUrl: './media-grid.component.html',
  styleUrl: './media-grid.component.scss',
})
export class MediaGridComponent {
  protected readonly utils = inject(Utils);

  readonly media = input.required<MediaDraft>();
  /** A goods also has a cover and documents. */
  readonly forGoods = input(false, { transform: booleanAttribute });

  /** The video that this browser shows no picture of, and so will others. */
  protected readonly unplayable = signal('');
  protected readonly icons = { documentTextOutline, homeOutline, imagesOutline, play, trashOutline };
}
