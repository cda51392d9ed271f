import { Component, DestroyRef, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { cameraOutline, closeOutline } from 'ionicons/icons';
import { fitPicture } from '@/services/media/fit-picture';
import { PHOTO } from '@/services/media/fitting';
import { closeTracks } from '@/services/media/tracks';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { UPLOAD_FAILED_ALERT } from '@/services/media/upload';
import { OneAtATime } from '@/shared/one-at-a-time';
import { onScreen } from '@/shared/screen/on-screen';
import { PageExit } from '@/shared/screen/page-exit';

/** The browser's camera. Where there is none, or it is refused, the device's own camera app takes the photograph. */
@Component({
  selector: 'app-camera',
  imports: [IonIcon, IonSpinner],
  host: { class: 'whole-window' },
  templateUrl: './camera.page.html',
  styleUrl: './camera.page.scss',
})
export default class CameraPage {
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly exit = new PageExit<Blob>();
  protected readonly taking = new OneAtATime();
  protected readonly icons = { cameraOutline, closeOutline };

  protected readonly state = signal<'starting' | 'live' | 'unavailable'>('starting');
  protected readonly stream = signal<MediaStream | null>(null);

  constructor() {
    onScreen({ engages: () => true });
    this.openCamera().catch(() => this.state.set('unavailable'));
  }

  protected takePhoto(viewfinder: HTMLVideoElement): void {
    void this.handBack(() => createImageBitmap(viewfinder));
  }

  protected takeChosen(chooser: HTMLInputElement): void {
    const file = this.oss.resetUploader(chooser);
    if (file) void this.handBack(async () => file);
  }

  private async openCamera(): Promise<void> {
    const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment', ...PHOTO.box } });
    if (this.destroyRef.destroyed) return closeTracks(stream);
    this.destroyRef.onDestroy(() => closeTracks(stream));
    stream.getVideoTracks()[0].onended = () => this.state.set('unavailable');
    this.stream.set(stream);
  }

  private handBack(take: () => Promise<Blob | ImageBitmap>): Promise<void> {
    return this.taking.run(async () => {
      try {
        await this.exit.leave(await fitPicture({ ...PHOTO, picture: await take() }));
      } catch {
        this.utils.showAlert(...UPLOAD_FAILED_ALERT);
      }
    });
  }
}
