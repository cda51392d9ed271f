/*
 * Takes the file from a native file input, hands it to the storage service as a picture or a
 * sound, and passes the upload's events on to the host. Progress events are unwrapped on the way,
 * while the closing event goes through as it is. Nothing is kept here between two choices.
 */
import { Component, DestroyRef, inject, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addOutline } from 'ionicons/icons';
import { OssService } from '@/services/media/oss.service';
import type { UploadEnd, UploadProgress } from '@/services/media/upload';

/**
 * Told apart by the code: "ING" carries progress, any other event ends the upload.
 */
export type UploaderEvent = { code: 'ING'; result: UploadProgress } | UploadEnd;

const SOUND_TYPES = ['audio/mp4a-latm', 'audio/x-mpeg'];

/** A round target that uploads a file as soon as it is chosen. Its host shows how that goes. */
@Component({
  selector: 'my-uploader',
  imports: [IonIcon],
  template: `
    <ion-icon [icon]="addOutline" aria-hidden="true" />
    <input #chooser type="file" class="upload-file-btn" aria-label="上传文件" (change)="handleFileInput(chooser)" />
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      width: 80px;
      height: 80px;
      border-radius: 50%;
      background: var(--velko-surface);
      box-shadow: inset 0 0 0 10px var(--velko-theme-deep);
      color: var(--velko-theme-deep);
      font-size: 40px;
    }
  `,
})
export class UploaderComponent {
  private readonly oss = inject(OssService);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly addOutline = addOutline;

  /** "img" for a picture; anything else for a sound. */
  readonly fileType = input('img');
  /** Every event of the upload, also its progress. */
  readonly complete = output<UploaderEvent>();

  protected handleFileInput(chooser: HTMLInputElement): void {
    const file = this.oss.resetUploader(chooser);
    // Without a file there is nothing to upload, and the host hears nothing.
    if (!file) return;
    const upload = this.fileType() === 'img' ? this.oss.uploadImg(file) : this.oss.uploadVideo(file, SOUND_TYPES);
    upload
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((event) =>
        this.complete.emit(event.code === 'ING' ? { ...event, result: event.result.total } : event),
      );
  }
}
