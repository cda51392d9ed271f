import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { cameraOutline, imagesOutline, trashOutline } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';

/** The photograph of a question with the note spoken to it, or the two ways to get one. */
@Component({
  selector: 'app-picture-box',
  imports: [IonIcon, DefaultPicPipe],
  host: { class: 'card' },
  templateUrl: './picture-box.component.html',
  styleUrl: './picture-box.component.scss',
})
export class PictureBoxComponent {
  private readonly native = inject(NativeService);
  private readonly picker = inject(PicturePicker);
  private readonly taking = new OneAtATime();

  /** A deleted picture has an empty address, and keeps its voice note. */
  readonly picture = signal<PickedPicture>({ url: '' });

  protected readonly icons = { cameraOutline, imagesOutline, trashOutline };

  protected askWithCamera(): void {
    void this.taking.run(async () => {
      if (await hasLessonPermissions(this.native)) this.keep(await this.picker.photograph({ voice: true }));
    });
  }

  protected async askWithAlbum(chooser: HTMLInputElement): Promise<void> {
    this.keep(await this.picker.pick(chooser, { crop: { voice: true } }));
  }

  protected removePicture(): void {
    this.picture.update((picture) => ({ ...picture, url: '' }));
  }

  private keep(picture: PickedPicture | undefined): void {
    if (picture) this.picture.set(picture);
  }
}
