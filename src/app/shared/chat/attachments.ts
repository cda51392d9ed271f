import { computed, inject } from '@angular/core';
import type { ChatContent } from '@/records/chat';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { FileUploads, LARGEST_FILE_BYTES } from '../file-uploads';
import { PicturePicker, type PickedPicture } from '../picture-picker';

/** Gets what a stored file adds to a message. */
type Send = (content: ChatContent) => unknown;

/** The pictures, videos and files that are on their way into one chat. */
export class Attachments {
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  readonly pictures = new PicturePicker({ holdsMany: true });
  readonly files = new FileUploads({ holdsMany: true });
  /** Whether one of them waits for another try. */
  readonly hasFailed = computed(() => this.pictures.hasFailed() || this.files.hasFailed());

  picture(chooser: HTMLInputElement, send: Send): void {
    void this.pictures.pick(chooser, (picture) => void send(contentOfPicture(picture)), { crop: {} });
  }

  photograph(send: Send): void {
    void this.pictures.photograph((picture) => void send(contentOfPicture(picture)), { voice: true });
  }

  video(chooser: HTMLInputElement, send: Send): void {
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    if (file.size > LARGEST_FILE_BYTES) return this.utils.showToast('视频文件不能超过50M');
    this.files.video(file, (video) => void send({ txt: file.name, video }));
  }

  file(chooser: HTMLInputElement, send: Send): void {
    const chosen = this.oss.resetUploader(chooser);
    if (chosen) this.files.document(chosen, (file) => void send({ txt: chosen.name, file }));
  }

  drop(): void {
    this.pictures.drop();
    this.files.drop();
  }
}

function contentOfPicture({ url, voice }: PickedPicture): ChatContent {
  return { pic: url, ...(voice && { voice }) };
}
