import { inject } from '@angular/core';
import { map } from 'rxjs';
import { getUuid } from '@/basics/texts';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { KEY_EXISTS, keyOfToday, type UploadEvent } from '@/services/media/upload';
import { Utils } from '@/services/utils/utils';
import { Uploads } from '@/shared/uploads/uploads';

const LARGEST_BYTES = 50 * 1024 * 1024;

/** An application's video on its way into the storage. */
export class ProofVideo extends Uploads {
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  pick(chooser: HTMLInputElement, take: (url: string) => void): void {
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    if (file.size > LARGEST_BYTES) return this.utils.showAlert('警示', '视频文件最大50M,请缩短录像时间');
    // The address is public, so it says nothing about the child.
    const name = `needy/${getUuid(16)}`;
    this.start({
      name: file.name,
      send: () => {
        const key = keyOfToday(name);
        // What is there already has come with a try whose answer was lost.
        const isThere = (event: UploadEvent) => event.code === 'ERR' && event.result.code === KEY_EXISTS;
        const stored: UploadEvent = { code: 'OK', result: { key } };
        return this.oss.uploadVideo(file, null, name).pipe(map((event) => (isThere(event) ? stored : event)));
      },
      take: (key) => take(GlobalData.videosCloudUrl + key),
    });
  }
}
