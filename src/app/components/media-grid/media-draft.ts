import { computed, inject, signal } from '@angular/core';
import type { Maybe } from '@/basics/values';
import type { GoodsDoc } from '@/records/goods';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { FileUploads } from '@/shared/file-uploads';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { allSettled } from '@/shared/uploads/uploads';

const MOST_PICTURES = 6;

/** The pictures, the video and the documents of a form, with the uploads on their way. `app-media-grid` shows it. */
export class MediaDraft {
  private readonly oss = inject(OssService);
  private readonly utils = inject(Utils);

  readonly newPictures = new PicturePicker({ holdsMany: true });
  readonly newVideo = new FileUploads();
  readonly newDocs = new FileUploads({ holdsMany: true });
  private readonly places = [this.newPictures, this.newVideo, this.newDocs];

  /** The cover first. */
  readonly pictures = signal<readonly string[]>([]);
  /** Empty for none. */
  readonly video = signal('');
  readonly docs = signal<readonly GoodsDoc[]>([]);

  readonly picturesLeft = computed(() =>
    Math.max(0, MOST_PICTURES - this.pictures().length - this.newPictures.all().length),
  );
  /** Whether a file is on its way, or waits for another try. */
  readonly isBusy = computed(() => this.places.some(({ all }) => all().length > 0));
  readonly isBlank = computed(() => !this.isBusy() && !this.video() && !this.pictures().length && !this.docs().length);

  /** Starts afresh. What is still on its way belongs to the earlier record and is dropped. */
  show(media: { pictures?: readonly string[]; video?: Maybe<string>; docs?: readonly GoodsDoc[] }): void {
    this.places.forEach((uploads) => uploads.drop());
    this.pictures.set(media.pictures ?? []);
    this.video.set(media.video ?? '');
    this.docs.set(media.docs ?? []);
  }

  /** Waits for all uploads. False if one is not there, so that a save would lack it, or the form is gone. */
  settled(): Promise<boolean> {
    return allSettled(...this.places);
  }

  addPicture(chooser: HTMLInputElement): void {
    const limit = { held: this.pictures().length, most: MOST_PICTURES, text: `最多只能上传${MOST_PICTURES}张图片` };
    const take = ({ url }: PickedPicture) => this.pictures.update((pictures) => [...pictures, url]);
    void this.newPictures.pick(chooser, take, { limit, crop: {} });
  }

  addVideo(chooser: HTMLInputElement): void {
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    if (!file.type.includes('video')) return this.utils.showAlert('提示', '请选择正确格式的视频上传');
    this.newVideo.video(file, (url) => this.video.set(url));
  }

  addDocument(chooser: HTMLInputElement): void {
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    const { name, size } = file;
    this.newDocs.document(file, (url) => this.docs.update((docs) => [...docs, { url, name, size }]));
  }

  makeCover(url: string): void {
    this.pictures.update((pictures) => [url, ...pictures.filter((other) => other !== url)]);
  }

  removePicture(url: string): void {
    this.pictures.update((pictures) => pictures.filter((other) => other !== url));
  }

  removeDocument({ url }: GoodsDoc): void {
    this.docs.update((docs) => docs.filter((other) => other.url !== url));
  }
}
