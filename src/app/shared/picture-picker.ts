import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { GlobalData } from '@/services/global-data';
import { OssService } from '@/services/oss.service';
import { Overlays } from '@/services/overlays';
import { UPLOAD_FAILED_ALERT } from '@/services/upload';

export interface PickOptions {
  /** Refuses with a toast of `text` while `held` pictures are already the `most`. */
  limit?: { held: number; most: number; text: string };
  /** The size in which the address shall deliver the picture. */
  size?: '-zx100' | '-zx200' | '-zx400' | '-zx700';
  /** How long "文件上传中..." shows at most; with 0 not at all. */
  loadingSeconds?: number;
}

export interface PickedPicture {
  url: string;
}

/**
 * Turns the choice in a file chooser into a stored picture, and tells the user whatever goes wrong:
 *   <input #chooser type="file" accept="image/*" class="upload-file-btn" (change)="addPicture(chooser)" />
 *   const picture = await this.picker.pick(chooser);
 */
@Injectable({ providedIn: 'root' })
export class PicturePicker {
  private readonly oss = inject(OssService);
  private readonly overlays = inject(Overlays);

  /** Answers nothing when no picture came of it. */
  async pick(chooser: HTMLInputElement, options: PickOptions = {}): Promise<PickedPicture | undefined> {
    const { limit, size = '', loadingSeconds } = options;
    const file = this.oss.resetUploader(chooser);
    if (!file) return undefined;
    if (limit && limit.held >= limit.most) return void this.overlays.showToast(limit.text);
    if (!file.type.includes('image'))
      return void this.overlays.showAlert('提示', '请选择正确格式的图片上传,如JPEG,PNG等');

    if (loadingSeconds !== 0) this.overlays.showLoading('文件上传中...', loadingSeconds);
    const end = await lastValueFrom(this.oss.uploadImgWithCompress(file));
    if (end.code !== 'OK') return void this.overlays.showAlert(...UPLOAD_FAILED_ALERT);
    if (loadingSeconds !== 0) this.overlays.dismissLoading();
    return { url: GlobalData.imagesCloudUrl + end.result.key + size };
  }
}
