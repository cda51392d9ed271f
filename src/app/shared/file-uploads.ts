import { inject } from '@angular/core';
import { getFileSuffix } from '@/basics/texts';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { Uploads } from './uploads/uploads';

export const LARGEST_FILE_BYTES = 50 * 1024 * 1024;
const REFUSED_SUFFIXES = ['.bat', '.exe', '.sh'];

/** Gets the address of a file that is in the storage. */
type TakeFile = (url: string) => unknown;

/** The videos and documents of one place on a screen. It tells the user why one isn't taken. */
export class FileUploads extends Uploads {
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  video(file: File, take: TakeFile): void {
    this.start({
      name: file.name,
      send: () => this.oss.uploadVideo(file),
      take: (key) => take(GlobalData.videosCloudUrl + key),
    });
  }

  document(file: File, take: TakeFile): void {
    if (file.size > LARGEST_FILE_BYTES) return this.utils.showToast('文件不能超过50M');
    if (REFUSED_SUFFIXES.includes(getFileSuffix(file.name))) return this.utils.showToast('不支持的文件格式');
    this.start({
      name: file.name,
      send: () => this.oss.uploadDisk(file),
      take: (key) => take(GlobalData.diskCloudUrl + key),
    });
  }
}
