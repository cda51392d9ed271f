import { computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { formatSeconds } from '@/basics/dates';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { OssService } from '@/services/media/oss.service';
import { hasLessonPermissions } from '@/services/native/lesson-permissions';
import { NativeService } from '@/services/native/native.service';

const TICK_MS = 500;

/** A spoken note. The chat keeps the sound itself, because the crop view records with the same recorder. */
export type Take = Promise<Blob | undefined>;

/** Records the voice note of a chat, which then waits for the next send, also if the chat is left meanwhile. */
export class ChatRecorder {
  private readonly media = inject(MediaService);
  private readonly native = inject(NativeService);
  private readonly oss = inject(OssService);
  private readonly phase = signal<'idle' | 'starting' | 'recording'>('idle');
  private readonly waiting = signal<Take | undefined>(undefined);
  private readonly seconds = signal(0);
  /** A message that is sent again is the same one only with the same address. */
  private readonly uploads = new WeakMap<Take, Promise<string | undefined>>();
  private counter?: ReturnType<typeof setInterval>;
  private attempt = 0;

  readonly take = this.waiting.asReadonly();
  readonly isRecording = computed(() => this.phase() === 'recording');
  readonly secondShow = computed(() => formatSeconds(this.seconds()));

  /** `asksPermission` for camera and microphone before a recording. */
  constructor(private readonly asksPermission: boolean) {}

  async startOrStop(): Promise<void> {
    if (this.isRecording()) return this.stop();
    const attempt = ++this.attempt;
    const isWanted = () => attempt === this.attempt;
    this.phase.set('starting');
    const hasStarted = (await this.mayRecord()) && isWanted() && (await this.media.startReocrd());
    if (!isWanted()) return;
    this.phase.set(hasStarted ? 'recording' : 'idle');
    if (!hasStarted) return;
    this.waiting.set(undefined);
    this.seconds.set(0);
    // The recorder also stops by itself, when the microphone is taken away.
    this.counter = setInterval(() => (this.media.isRecording() ? this.count() : this.stop()), TICK_MS);
  }

  /** Closes the microphone, also one that is still opening. What was spoken waits. */
  stop(): void {
    if (this.phase() === 'idle') return;
    this.attempt++;
    clearInterval(this.counter);
    this.media.stopRecord();
    if (this.isRecording()) {
      this.count();
      this.waiting.set(this.media.recordedSound());
    }
    this.phase.set('idle');
  }

  /** Has room for the next note, and answers the one that waited. */
  clear(): Take | undefined {
    const take = this.waiting();
    this.waiting.set(undefined);
    if (!this.isRecording()) this.seconds.set(0);
    return take;
  }

  /** The note's address; none if it could not be stored. */
  async upload(take: Take): Promise<string | undefined> {
    const upload = this.uploads.get(take) ?? this.store(take);
    this.uploads.set(take, upload);
    const address = await upload;
    if (!address) this.uploads.delete(take);
    return address;
  }

  private async store(take: Take): Promise<string | undefined> {
    const sound = await take;
    if (!sound?.size) return undefined;
    const end = await firstValueFrom(this.oss.uploadVoiceWithFileTransfer(sound));
    return end.code === 'OK' ? GlobalData.voicesCloudUrl + end.key : undefined;
  }

  private async mayRecord(): Promise<boolean> {
    return !this.asksPermission || hasLessonPermissions(this.native);
  }

  private count(): void {
    this.seconds.set(Math.round(this.media.recordedMs() / 1000));
  }
}
