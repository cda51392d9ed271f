import { Injectable, computed, effect, inject } from '@angular/core';
import { EMPTY, defer, filter, map, of, switchMap, type Observable } from 'rxjs';
import { PageLinks } from '@/services/core/page-link';
import { GlobalData } from '@/services/core/global-data';
import { Camera } from './camera';
import {
  RECORDING_FAILED_TEXT,
  type CameraPicture,
  type CaptureOptions,
  type CropData,
  type CropResult,
  type VoiceRecord,
} from './media-records';
import { SoundPlayer } from './sound-player';
import { VoiceRecorder } from './voice-recorder';
import { PERMISSION_REFUSED_TEXT } from '@/services/core/permissions';
import { OssService } from './oss.service';
import { Overlays } from '@/services/core/overlays';
import { UPLOAD_FAILED_ALERT, isUploadEnd, type UploadEvent } from './upload';
import type { Maybe } from '@/basics/values';

const NOTHING_RECORDED: VoiceRecord = { code: 1, url: null, duration: 0 };

/** The app's one player, one voice recorder and its camera. */
@Injectable({ providedIn: 'root' })
export class MediaService {
  private readonly oss = inject(OssService);
  private readonly camera = inject(Camera);
  private readonly links = inject(PageLinks);
  private readonly overlays = inject(Overlays);
  private readonly player = new SoundPlayer();
  private readonly recorder = new VoiceRecorder();

  readonly pauseMedia = () => this.player.pause();
  readonly resumeMedia = () => this.player.resume();
  readonly stopMedia = () => this.player.stop();
  readonly seekToMedia = (ms: number) => this.player.seekTo(ms);

  readonly isRecording = this.recorder.isRecording;
  readonly recordedMs = () => this.recorder.milliseconds();
  /** The stopped recording, for whoever must keep it while another one is made. */
  readonly recordedSound = () => this.recorder.sound();
  readonly pauseRecord = () => this.recorder.pause();
  readonly resumeRecord = () => this.recorder.resume();
  readonly stopRecord = () => this.recorder.stop();

  constructor() {
    const { userProfile } = inject(GlobalData);
    const userId = computed(() => userProfile().userId);
    // What one user played or said is not for the next.
    effect((onCleanup) => {
      userId();
      onCleanup(() => {
        this.player.stop();
        this.recorder.discard();
      });
    });
  }

  /** Ends whatever sound was playing. */
  playMedia(url: Maybe<string>): void {
    if (url) this.player.play(url);
  }

  /** Forgets the last recording and answers whether a new one runs. A failure is told to the user. */
  async startReocrd(): Promise<boolean> {
    try {
      return await this.recorder.start();
    } catch (error) {
      const isRefused = (error as Error).name === 'NotAllowedError';
      this.overlays.showToast(isRefused ? PERMISSION_REFUSED_TEXT : RECORDING_FAILED_TEXT);
      return false;
    }
  }

  /** Uploads the stopped recording. It is kept, so that a failed upload can be tried again. */
  uploadRecord(): Observable<VoiceRecord> {
    return defer(async () => {
      const duration = Math.round(this.recordedMs() / 1000);
      return { duration, sound: await this.recorder.sound() };
    }).pipe(
      switchMap(({ sound, duration }) => (sound?.size ? this.uploadVoice(sound, duration) : of(NOTHING_RECORDED))),
    );
  }

  stopAndUploadRecord(): Observable<VoiceRecord> {
    return defer(() => {
      this.stopRecord();
      return this.uploadRecord();
    });
  }

  /** Photograph, crop, upload. When the upload fails, it ends without an answer. */
  getCameraPictureAndUpload({ voice = false, full = false, onUpload }: CaptureOptions = {}): Observable<CameraPicture> {
    return defer(() => this.camera.takePhoto()).pipe(
      switchMap((photo): Observable<CameraPicture> => {
        if (!(photo instanceof Blob)) return of({ code: 0, ...photo });
        if (!full) return this.cropAndUpload(photo, voice, onUpload);
        onUpload?.();
        return this.imageUploadProc(photo);
      }),
    );
  }

  /** Opens the crop view and answers when it has closed: without `data` if the user did not cut. */
  async cropPicture(picture: Blob | string, voice: boolean, aspectRatio?: number): Promise<{ data?: CropResult }> {
    const imageUrl = URL.createObjectURL(this.bytesOf(picture));
    const data: CropData = { imageUrl, voiceReocrd: voice, aspectRatio };
    try {
      return { data: await this.links.modal<CropResult>('cropper', data, 'fullscreen-modal') };
    } finally {
      URL.revokeObjectURL(imageUrl);
    }
  }

  imageUploadProc(picture: Blob | string): Observable<{ code: 1; url: string }> {
    return this.storedPicture(this.oss.uploadImg(this.bytesOf(picture)));
  }

  /** The address that a picture's upload leads to. When that fails, it tells the user and ends without an answer. */
  storedPicture(upload: Observable<UploadEvent>): Observable<{ code: 1; url: string }> {
    return upload.pipe(
      filter(isUploadEnd),
      switchMap((end) => {
        if (end.code === 'OK') return of({ code: 1 as const, url: GlobalData.imagesCloudUrl + end.result.key });
        this.overlays.showAlert(...UPLOAD_FAILED_ALERT);
        return EMPTY;
      }),
    );
  }

  private cropAndUpload(photo: Blob, voice: boolean, onUpload?: () => void): Observable<CameraPicture> {
    return defer(() => this.cropPicture(photo, voice)).pipe(
      switchMap(({ data }): Observable<CameraPicture> => {
        if (!data) return of({ code: 0 });
        onUpload?.();
        const note = data.voiceUrl ? { voice: data.voiceUrl } : {};
        return this.imageUploadProc(data.imageData).pipe(map((picture) => ({ ...picture, ...note })));
      }),
    );
  }

  private uploadVoice(sound: Blob, duration: number): Observable<VoiceRecord> {
    return this.oss
      .uploadVoiceWithFileTransfer(sound)
      .pipe(map((end) => (end.code === 'OK' ? { code: 1, url: GlobalData.voicesCloudUrl + end.key, duration } : end)));
  }

  private bytesOf(picture: Blob | string): Blob {
    return typeof picture === 'string' ? this.oss.convertBase64UrlToBlob(picture) : picture;
  }
}
