import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { GlobalData } from '@/services/core/global-data';
import type { CropResult } from '@/services/media/media-records';
import { MediaService } from '@/services/media/media.service';
import { OssService } from '@/services/media/oss.service';
import { UPLOAD_FAILED_ALERT } from '@/services/media/upload';
import { toDataAddress } from '@/services/utils/pictures';
import { Utils } from '@/services/utils/utils';
import { Uploads } from './uploads/uploads';

export interface PickOptions {
  /** Refuses with a toast of `text` while `held` pictures are already the `most`. */
  limit?: { held: number; most: number; text: string };
  /** Opens the crop view first: `{}` for a free box, with `voice` to offer a voice note. */
  crop?: { voice?: boolean; aspectRatio?: number };
  /** The size in which the address shall deliver the picture. */
  size?: '-zx100' | '-zx200' | '-zx400' | '-zx700';
}

export interface PickedPicture {
  url: string;
  /** The address of the note that was spoken in the crop view. */
  voice?: string;
  /** The note's length. */
  voiceSeconds?: number;
  /** What this device shows without loading it again. */
  preview?: string;
}

/** Gets a picture that is in the storage. With `false` it stays in its place for another try. */
export type TakePicture = (picture: PickedPicture) => unknown;

interface ChosenPicture {
  bytes: Blob;
  preview: string;
  voice?: string;
  voiceSeconds?: number;
}

/**
 * The pictures of one place on a screen, from the user's choice into the storage. It tells them whatever goes wrong.
 *   <img [src]="url()" /><app-uploads [of]="picker" />
 *   <input #chooser type="file" accept="image/*" class="upload-file-btn" (change)="addPicture(chooser)" />
 *   this.picker.pick(chooser, ({ url }) => this.url.set(url));
 *   if (await this.picker.settled()) this.save();
 */
export class PicturePicker extends Uploads {
  private readonly media = inject(MediaService);
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  /** Settles when the upload begins, or the user has given up. */
  async pick(chooser: HTMLInputElement, take: TakePicture, options: PickOptions = {}): Promise<void> {
    const { limit, crop, size } = options;
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    if (limit && limit.held + this.all().length >= limit.most) return this.utils.showToast(limit.text);
    if (!file.type.includes('image')) return this.utils.showAlert('提示', '请选择正确格式的图片上传,如JPEG,PNG等');
    await this.add(this.plan(this.fit(file, crop), take, size));
  }

  /** From the camera instead of the album; always through the crop view. */
  photograph(take: TakePicture, { voice = false } = {}): Promise<void> {
    return this.add(this.plan(this.cut(this.media.takePicture(voice)), take));
  }

  private async plan(choice: Promise<ChosenPicture | undefined>, take: TakePicture, size = '') {
    const chosen = await choice;
    if (!chosen) return undefined;
    const { bytes, ...picture } = chosen;
    return {
      ...picture,
      send: () => this.oss.uploadImg(bytes),
      take: (key: string) => take({ ...picture, url: GlobalData.imagesCloudUrl + key + size }),
    };
  }

  private async fit(file: File, crop: PickOptions['crop']): Promise<ChosenPicture | undefined> {
    const bytes = await firstValueFrom(this.oss.compressImg(file, file.type)).catch(() => undefined);
    if (!bytes) return void this.utils.showAlert(...UPLOAD_FAILED_ALERT);
    if (crop) return this.cut(this.media.cropPicture(bytes, !!crop.voice, crop.aspectRatio));
    return { bytes, preview: await toDataAddress(bytes) };
  }

  private async cut(cropping: Promise<{ data?: CropResult }>): Promise<ChosenPicture | undefined> {
    const { data } = await cropping;
    if (!data) return undefined;
    const { imageData, voiceUrl, voiceSeconds } = data;
    return {
      bytes: this.oss.convertBase64UrlToBlob(imageData),
      preview: imageData,
      ...(voiceUrl && { voice: voiceUrl, voiceSeconds }),
    };
  }
}
