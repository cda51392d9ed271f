import { DestroyRef, computed, effect, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { MediaService } from '@/services/media/media.service';
import { RECORDING_FAILED_TEXT } from '@/services/media/media-records';
import { Utils } from '@/services/utils/utils';

export const SHORTEST_NOTE_SECONDS = 5;
const TICK_MS = 200;

/** The note spoken onto a picture. It leaves a recording that another screen began alone, and ends with its creator. */
export class VoiceNote {
  private readonly media = inject(MediaService);
  private readonly utils = inject(Utils);
  private readonly life = inject(DestroyRef);
  private readonly isOwn = signal(false);
  private readonly counted = signal(0);

  readonly isRecording = computed(() => this.isOwn() && this.media.isRecording());
  /** The whole seconds recorded. */
  readonly seconds = this.counted.asReadonly();
  /** Of a note that was begun. */
  readonly isTooShort = computed(() => this.seconds() > 0 && this.seconds() < SHORTEST_NOTE_SECONDS);

  constructor() {
    effect((onCleanup) => {
      if (!this.isRecording()) return this.count();
      const timer = setInterval(() => this.count(), TICK_MS);
      onCleanup(() => clearInterval(timer));
    });
    this.life.onDestroy(() => this.stop());
  }

  startOrStop(): void {
    if (this.isRecording()) return this.stop();
    this.isOwn.set(true);
    this.counted.set(0);
    void this.media.startReocrd();
  }

  stop(): void {
    if (this.isOwn()) this.media.stopRecord();
    this.count();
  }

  /**
   * Answers the stored note's address: none if there is no note to send, an empty one if she goes without it. Null says that
   * it could not be stored, and that she hasn't said how to go on.
   */
  async upload(): Promise<string | undefined | null> {
    this.stop();
    if (this.seconds() < SHORTEST_NOTE_SECONDS) return undefined;
    const { url } = await firstValueFrom(this.media.stopAndUploadRecord());
    if (url || this.life.destroyed) return url ?? null;
    const choice = await this.utils.choose('提示', RECORDING_FAILED_TEXT, '不带录音', '重试');
    // The recording is kept, so that she needn't say it all again.
    if (choice === 'no') return this.upload();
    return choice ? '' : null;
  }

  private count(): void {
    if (this.isOwn()) this.counted.set(Math.floor(this.media.recordedMs() / 1000));
  }
}
