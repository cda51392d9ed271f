import { Component, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { cameraOutline, imagesOutline, trashOutline } from 'ionicons/icons';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { VoicePlayerComponent } from '@/shared/voice-player/voice-player.component';

/** With what is on its way into it, which goes on when the sheet is left. */
export class QuestionPicture {
  readonly picker = new PicturePicker();
  /** A deleted picture has an empty address, and keeps its voice note. */
  readonly picture = signal<PickedPicture>({ url: '' });
  readonly keep = (picture: PickedPicture) => this.picture.set(picture);
}

/** The photograph of a question with the note spoken to it, or the two ways to get one. */
@Component({
  selector: 'app-picture-box',
  imports: [IonIcon, UploadsComponent, VoicePlayerComponent],
  host: { class: 'card' },
  templateUrl: './picture-box.component.html',
  styleUrl: './picture-box.component.scss',
})
export class PictureBoxComponent {
  private readonly native = inject(NativeService);
  private readonly taking = new OneAtATime();

  readonly of = input.required<QuestionPicture>();

  protected readonly icons = { cameraOutline, imagesOutline, trashOutline };

  protected askWithCamera(): void {
    void this.taking.run(async () => {
      if (await hasLessonPermissions(this.native)) await this.of().picker.photograph(this.of().keep, { voice: true });
    });
  }

  protected askWithAlbum(chooser: HTMLInputElement): void {
    void this.of().picker.pick(chooser, this.of().keep, { crop: { voice: true } });
  }

  protected removePicture(): void {
    this.of().picture.update((picture) => ({ ...picture, url: '' }));
  }
}
