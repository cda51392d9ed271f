import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { cameraOutline, imagesOutline, trashOutline } from 'ionicons/icons';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';
import { OneAtATime } from '@/shared/one-at-a-time';
import { UploadsComponent } from '@/shared/uploads/uploads.component';
import { VoicePlayerComponent } from '@/shared/voice-player/voice-player.component';
import type { PreparedQuestion } from './prepared-question';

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

  readonly question = input.required<PreparedQuestion>();

  protected readonly icons = { cameraOutline, imagesOutline, trashOutline };

  protected askWithCamera(): void {
    void this.taking.run(async () => {
      const { picker, keep } = this.question();
      if (await hasLessonPermissions(this.native)) await picker.photograph(keep, { voice: true });
    });
  }

  protected askWithAlbum(chooser: HTMLInputElement): void {
    const { picker, keep } = this.question();
    void picker.pick(chooser, keep, { crop: { voice: true } });
  }

  protected removePicture(): void {
    this.question().picture.update((picture) => ({ ...picture, url: '' }));
  }
}
