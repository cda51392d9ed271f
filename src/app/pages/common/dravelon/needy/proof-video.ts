import { inject } from '@angular/core';
import { filter, firstValueFrom } from 'rxjs';
import { getUuid } from '@/basics/texts';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { KEY_EXISTS, UPLOAD_FAILED_ALERT, isUploadEnd, keyOfToday } from '@/services/media/upload';
import { Utils } from '@/services/utils/utils';

const LARGEST_BYTES = 50 * 1024 * 1024;
const LOADING_SECONDS = 120;

/** Gets an application's video into the storage, and tells the user whatever goes wrong. */
export class ProofVideo {
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  /** Answers its address. */
  async pick(chooser: HTMLInputElement): Promise<string | undefined> {
    const file = this.oss.resetUploader(chooser);
    if (!file) return undefined;
    if (file.size > LARGEST_BYTES) return void this.utils.showAlert('警示', '视频文件最大50M,请缩短录像时间');
    this.utils.showLoading('文件上传中...', LOADING_SECONDS);
    // The address is public, so it says nothing about the child.
    const name = `needy/${getUuid(16)}`;
    const key = keyOfToday(name);
    const end = await firstValueFrom(this.oss.uploadVideo(file, null, name).pipe(filter(isUploadEnd)));
    if (end.code === 'ERR' && end.result.code !== KEY_EXISTS) return void this.utils.showAlert(...UPLOAD_FAILED_ALERT);
    this.utils.dismissLoading();
    return GlobalData.videosCloudUrl + (end.code === 'OK' ? end.result.key : key);
  }
}
