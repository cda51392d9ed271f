import { Injectable, inject } from '@angular/core';
import { firstValueFrom, type Observable } from 'rxjs';
import { MediaService } from '@/services/media/media.service';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { UPLOAD_FAILED_ALERT } from '@/services/media/upload';

const UPLOADING_TEXT = '文件上传中...';

export interface PickOptions {
  /** Refuses with a toast of `text` while `held` pictures are already the `most`. */
  limit?: { held: number; most: number; text: string };
  /** Opens the crop view first: `{}` for a free box, with `voice` to offer a voice note. */
  crop?: { voice?: boolean; aspectRatio?: number };
  /** The size in which the address shall deliver the picture. */
  size?: '-zx100' | '-zx200' | '-zx400' | '-zx700';
  /** How long "文件上传中..." shows at most; with 0 not at all. */
  loadingSeconds?: number;
}

export interface PickedPicture {
  url: string;
  /** The address of the note that was spoken in the crop view. */
  voice?: string;
}

/**
 * Gets a picture from the user into the storage, and tells them whatever goes wrong. Without a picture it answers nothing.
 *   <input #chooser type="file" accept="image/*" class="upload-file-btn" (change)="addPicture(chooser)" />
 *   const picture = await this.picker.pick(chooser);
 */
@Injectable({ providedIn: 'root' })
export class PicturePicker {
  private readonly media = inject(MediaService);
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  async pick(chooser: HTMLInputElement, options: PickOptions = {}): Promise<PickedPicture | undefined> {
    const { limit, crop } = options;
    const file = this.oss.resetUploader(chooser);
    if (!file) return undefined;
    if (limit && limit.held >= limit.most) return void this.utils.showToast(limit.text);
    if (!file.type.includes('image')) return void this.utils.showAlert('提示', '请选择正确格式的图片上传,如JPEG,PNG等');
    if (crop) return this.cropAndUpload(file, options);
    return this.upload(this.media.storedPicture(this.oss.uploadImgWithCompress(file)), options);
  }

  /** From the camera instead of the album; always through the crop view. */
  async photograph({ voice = false } = {}): Promise<PickedPicture | undefined> {
    const onUpload = () => this.utils.showLoading(UPLOADING_TEXT);
    const capture = this.media.getCameraPictureAndUpload({ voice, onUpload });
    const answer = await firstValueFrom(capture, { defaultValue: undefined });
    if (!answer?.code) return undefined;
    this.utils.dismissLoading();
    return { url: answer.url, voice: answer.voice };
  }

  private async cropAndUpload(file: File, options: PickOptions): Promise<PickedPicture | undefined> {
    const fitted = await firstValueFrom(this.oss.compressImg(file, file.type)).catch(() => undefined);
    if (!fitted) return void this.utils.showAlert(...UPLOAD_FAILED_ALERT);
    const { data: cut } = await this.media.cropPicture(fitted, !!options.crop?.voice, options.crop?.aspectRatio);
    if (!cut) return undefined;
    const picture = await this.upload(this.media.imageUploadProc(cut.imageData), options);
    return picture && { ...picture, voice: cut.voiceUrl || undefined };
  }

  /** A failure has shown its alert, which also closes the loading indicator. */
  private async upload(
    storing: Observable<{ url: string }>,
    { size, loadingSeconds }: PickOptions,
  ): Promise<PickedPicture | undefined> {
    if (loadingSeconds !== 0) this.utils.showLoading(UPLOADING_TEXT, loadingSeconds);
    const stored = await firstValueFrom(storing, { defaultValue: undefined });
    if (!stored) return undefined;
    if (loadingSeconds !== 0) this.utils.dismissLoading();
    return { url: stored.url + (size ?? '') };
  }
}
