import { Injectable, inject } from '@angular/core';
import type { ChatContent } from '@/records/chat';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { FileUploads, LARGEST_FILE_BYTES } from '../file-uploads';
import { PicturePicker, type PickedPicture } from '../picture-picker';

const LOADING = { loadingSeconds: 30 };

/** What an upload adds to a message; nothing when the user gave up or has been told what went wrong. */
export type Attachment = Promise<ChatContent | undefined>;

/** Gets a picture, a video or a file from the user into the storage. */
@Injectable({ providedIn: 'root' })
export class Attachments {
  private readonly oss = inject(OssService);
  private readonly pictures = inject(PicturePicker);
  private readonly uploads = inject(FileUploads);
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
    if (file.size > LARGEST_FILE_BYTES) return void this.utils.showToast('视频文件不能超过50M');
    const url = await this.uploads.video(file, LOADING);
    return url ? { txt: file.name, video: url } : undefined;
  }

  async file(chooser: HTMLInputElement): Attachment {
    const file = this.oss.resetUploader(chooser);
    const url = file && (await this.uploads.document(file, LOADING));
    return url ? { txt: file.name, file: url } : undefined;
  }
}

function contentOfPicture(picture: PickedPicture | undefined): ChatContent | undefined {
  return picture && { pic: picture.url, ...(picture.voice && { voice: picture.voice }) };
}
