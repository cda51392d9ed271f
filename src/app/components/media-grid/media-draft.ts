import { DestroyRef, computed, inject, signal } from '@angular/core';
import type { Maybe } from '@/basics/values';
import type { GoodsDoc } from '@/records/goods';
import { OssService } from '@/services/media/oss.service';
import { Utils } from '@/services/utils/utils';
import { FileUploads, type UploadOptions } from '@/shared/file-uploads';
import { PicturePicker } from '@/shared/picture-picker';

const MOST_PICTURES = 6;

interface Upload {
  kind: 'picture' | 'video' | 'document';
  /** Whether it has been taken into the draft. */
  outcome: Promise<boolean>;
}

/** The pictures, the video and the documents of a form, with the uploads on their way. `app-media-grid` shows it. */
export class MediaDraft {
  private readonly life = inject(DestroyRef);
  private readonly oss = inject(OssService);
  private readonly picker = inject(PicturePicker);
  private readonly uploads = inject(FileUploads);
  private readonly utils = inject(Utils);

  private readonly running = new Set<Upload>();
  private readonly percents = signal<ReadonlyMap<Upload, number>>(new Map());

  /** The cover first. */
  readonly pictures = signal<readonly string[]>([]);
  /** Empty for none. */
  readonly video = signal('');
  readonly docs = signal<readonly GoodsDoc[]>([]);

  readonly picturesLeft = computed(() => Math.max(0, MOST_PICTURES - this.pictures().length));
  /** How far the slowest video or document is; nothing while none is on its way. */
  readonly percentage = computed(() =>
    this.percents().size ? Math.floor(Math.min(...this.percents().values())) : undefined,
  );

  /** Without `withProgress` a video or document shows the loading indicator in place of a `percentage`. */
  constructor(private readonly options: { withProgress?: boolean } = {}) {}

  /** Starts afresh. What is still on its way belongs to the earlier record and is dropped. */
  show(media: { pictures?: readonly string[]; video?: Maybe<string>; docs?: readonly GoodsDoc[] }): void {
    this.running.forEach((upload) => this.end(upload));
    this.pictures.set(media.pictures ?? []);
    this.video.set(media.video ?? '');
    this.docs.set(media.docs ?? []);
  }

  /** Waits for all uploads. False if one of them came to nothing, so that a save would lack it, or the form is gone. */
  async settled(): Promise<boolean> {
    if (!this.running.size) return !this.life.destroyed;
    const outcomes = await Promise.all([...this.running].map(({ outcome }) => outcome));
    return outcomes.every(Boolean) && this.settled();
  }

  addPicture(chooser: HTMLInputElement): void {
    const held = this.pictures().length + this.runningOf('picture').length;
    const limit = { held, most: MOST_PICTURES, text: `最多只能上传${MOST_PICTURES}张图片` };
    this.start(
      'picture',
      async () => (await this.picker.pick(chooser, { limit, crop: {}, loadingSeconds: 0 }))?.url,
      (url) => this.pictures.update((pictures) => [...pictures, url]),
    );
  }

  addVideo(chooser: HTMLInputElement): void {
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    if (!file.type.includes('video')) return this.utils.showAlert('提示', '请选择正确格式的视频上传');
    // The video that was chosen last holds, whichever arrives last.
    this.runningOf('video').forEach((upload) => this.end(upload));
    this.start(
      'video',
      (options) => this.uploads.video(file, options),
      (url) => this.video.set(url),
    );
  }

  addDocument(chooser: HTMLInputElement): void {
    const file = this.oss.resetUploader(chooser);
    if (!file) return;
    this.start(
      'document',
      (options) => this.uploads.document(file, options),
      (url) => this.docs.update((docs) => [...docs, { url, name: file.name, size: file.size }]),
    );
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

  private start(
    kind: Upload['kind'],
    send: (options: UploadOptions) => Promise<string | undefined>,
    take: (url: string) => void,
  ): void {
    const upload: Upload = { kind, outcome: Promise.resolve(false) };
    const onProgress = (percent: number) => {
      if (this.running.has(upload)) this.percents.update((percents) => new Map(percents).set(upload, percent));
    };
    this.running.add(upload);
    upload.outcome = send(this.options.withProgress ? { onProgress } : {}).then((url) => {
      if (!this.end(upload) || !url) return false;
      take(url);
      return true;
    });
  }

  /** False for an upload that had been dropped. */
  private end(upload: Upload): boolean {
    this.percents.update((percents) => new Map([...percents].filter(([other]) => other !== upload)));
    return this.running.delete(upload);
  }

  private runningOf(kind: Upload['kind']): Upload[] {
    return [...this.running].filter((upload) => upload.kind === kind);
  }
}
