import { Injectable, computed, effect, inject } from '@angular/core';
import { defer, map, of, switchMap, type Observable } from 'rxjs';
import { PageLinks } from '@/services/core/page-link';
import { GlobalData } from '@/services/core/global-data';
import { Camera } from './camera';
import { RECORDING_FAILED_TEXT, type CropData, type CropResult, type VoiceRecord } from './media-records';
import { SoundPlayer, type SoundSignal } from './sound-player';
import { VoiceRecorder } from './voice-recorder';
import { PERMISSION_REFUSED_TEXT } from '@/services/core/permissions';
import { OssService } from './oss.service';
import type { UploadProgress } from './upload';
import { Overlays } from '@/services/core/overlays';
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
  playMedia(url: Maybe<string>, follow?: (signal: SoundSignal) => void): void {
    if (url) this.player.play(url, follow);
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
  uploadRecord(onProgress?: (progress: UploadProgress) => void): Observable<VoiceRecord> {
    return defer(async () => {
      const duration = Math.round(this.recordedMs() / 1000);
      return { duration, sound: await this.recorder.sound() };
    }).pipe(
      switchMap(({ sound, duration }) =>
        sound?.size ? this.uploadVoice(sound, duration, onProgress) : of(NOTHING_RECORDED),
      ),
    );
  }

  stopAndUploadRecord(): Observable<VoiceRecord> {
    return defer(() => {
      this.stopRecord();
      return this.uploadRecord();
    });
  }

  /** Photograph and crop, with the answer of `cropPicture`: without `data` the user has taken or cut none. */
  async takePicture(voice: boolean): Promise<{ data?: CropResult }> {
    const photo = await this.camera.takePhoto();
    return photo ? this.cropPicture(photo, voice) : {};
  }

  /** Opens the crop view and answers when it has closed: without `data` if the user did not cut. */
  async cropPicture(picture: Blob, voice: boolean, aspectRatio?: number): Promise<{ data?: CropResult }> {
    const imageUrl = URL.createObjectURL(picture);
    const data: CropData = { imageUrl, voiceReocrd: voice, aspectRatio };
    try {
      return { data: await this.links.modal('cropper', data, 'fullscreen-modal') };
    } finally {
      URL.revokeObjectURL(imageUrl);
    }
  }

  private uploadVoice(
    sound: Blob,
    duration: number,
    onProgress?: (progress: UploadProgress) => void,
  ): Observable<VoiceRecord> {
    return this.oss
      .uploadVoiceWithFileTransfer(sound, onProgress)
      .pipe(map((end) => (end.code === 'OK' ? { code: 1, url: GlobalData.voicesCloudUrl + end.key, duration } : end)));
  }
}
