import { Injectable, inject } from '@angular/core';
import { filter, firstValueFrom, type Observable } from 'rxjs';
import { getFileSuffix } from '@/basics/texts';
import type { ChatContent } from '@/records/chat';
import { GlobalData } from '@/services/core/global-data';
import { OssService } from '@/services/media/oss.service';
import { UPLOAD_FAILED_ALERT, isUploadEnd, type UploadEvent } from '@/services/media/upload';
import { Utils } from '@/services/utils/utils';
import { PicturePicker, type PickedPicture } from '../picture-picker';

const LARGEST_BYTES = 50 * 1024 * 1024;
const REFUSED_SUFFIXES = ['.bat', '.exe', '.sh'];
const LOADING_SECONDS = 30;

/** What an upload adds to a message; nothing when the user gave up or has been told what went wrong. */
export type Attachment = Promise<ChatContent | undefined>;

/** Gets a picture, a video or a file from the user into the storage. */
@Injectable({ providedIn: 'root' })
export class Attachments {
  private readonly oss = inject(OssService);
  private readonly pictures = inject(PicturePicker);
  private readonly utils = inject(Utils);

  async picture(chooser: HTMLInputElement): Attachment {
    return contentOfPicture(await this.pictures.pick(chooser, { crop: {}, loadingSeconds: 0 }));
  }

  async photograph(): Attachment {
    return contentOfPicture(await this.pictures.photograph({ voice: true }));
  }

  async video(chooser: HTMLInputElement): Attachment {
    const file = this.oss.resetUploader(chooser);
    if (!file) return undefined;
    if (file.size > LARGEST_BYTES) return void this.utils.showToast('视频文件不能超过50M');
    const key = await this.keyOf(this.oss.uploadVideo(file));
    return key ? { txt: file.name, video: GlobalData.videosCloudUrl + key } : undefined;
  }

  async file(chooser: HTMLInputElement): Attachment {
    const file = this.oss.resetUploader(chooser);
    if (!file) return undefined;
    if (file.size > LARGEST_BYTES) return void this.utils.showToast('文件不能超过50M');
    if (REFUSED_SUFFIXES.includes(getFileSuffix(file.name))) return void this.utils.showToast('不支持的文件格式');
    const key = await this.keyOf(this.oss.uploadDisk(file));
    return key ? { txt: file.name, file: GlobalData.diskCloudUrl + key } : undefined;
  }

  private async keyOf(upload: Observable<UploadEvent>): Promise<string | undefined> {
    this.utils.showLoading('文件上传中...', LOADING_SECONDS);
    const end = await firstValueFrom(upload.pipe(filter(isUploadEnd)));
    if (end.code === 'ERR') return void this.utils.showAlert(...UPLOAD_FAILED_ALERT);
    this.utils.dismissLoading();
    return end.result.key;
  }
}

function contentOfPicture(picture: PickedPicture | undefined): ChatContent | undefined {
  return picture && { pic: picture.url, ...(picture.voice && { voice: picture.voice }) };
}
