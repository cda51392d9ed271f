import { Injectable, inject } from '@angular/core';
import { filter, firstValueFrom, tap, type Observable } from 'rxjs';
import { getFileSuffix } from '@/basics/texts';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { UPLOAD_FAILED_ALERT, isUploadEnd, type UploadEvent } from '@/services/media/upload';
import { Utils } from '@/services/utils/utils';

export const LARGEST_FILE_BYTES = 50 * 1024 * 1024;
const REFUSED_SUFFIXES = ['.bat', '.exe', '.sh'];

export interface UploadOptions {
  /** How long "文件上传中..." shows at most. */
  loadingSeconds?: number;
  /** For a screen that shows the progress itself, in place of "文件上传中...". */
  onProgress?: (percent: number) => void;
}

/** Puts a video or a document into the storage and answers its address; nothing once the user has been told why not. */
@Injectable({ providedIn: 'root' })
export class FileUploads {
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  video(file: File, options: UploadOptions): Promise<string | undefined> {
    return this.addressOf(this.oss.uploadVideo(file), GlobalData.videosCloudUrl, options);
  }

  async document(file: File, options: UploadOptions): Promise<string | undefined> {
    if (file.size > LARGEST_FILE_BYTES) return void this.utils.showToast('文件不能超过50M');
    if (REFUSED_SUFFIXES.includes(getFileSuffix(file.name))) return void this.utils.showToast('不支持的文件格式');
    return this.addressOf(this.oss.uploadDisk(file), GlobalData.diskCloudUrl, options);
  }

  private async addressOf(upload: Observable<UploadEvent>, base: string, options: UploadOptions) {
    const { loadingSeconds, onProgress } = options;
    if (onProgress) onProgress(0);
    else this.utils.showLoading('文件上传中...', loadingSeconds);
    const report = (event: UploadEvent) => event.code === 'ING' && onProgress?.(event.result.total.percent);
    const end = await firstValueFrom(upload.pipe(tap(report), filter(isUploadEnd)));
    if (end.code === 'ERR') return void this.utils.showAlert(...UPLOAD_FAILED_ALERT);
    if (!onProgress) this.utils.dismissLoading();
    return base + end.result.key;
  }
}
