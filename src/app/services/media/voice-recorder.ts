import { signal } from '@angular/core';
import { closeTracks } from './tracks';
import { markStarts } from './webm-starts';

/** MP4 first: it plays everywhere and, unlike recorded WebM, knows its length. */
const TYPES = ['audio/mp4;codecs=mp4a.40.2', 'audio/mp4', 'audio/webm'];
const BITS_PER_SECOND = 32_000;

interface Take {
  recorder: MediaRecorder;
  startTime: number;
  endTime?: number;
  sound: Promise<Blob>;
}

/** Records the microphone and keeps the last take only. */
export class VoiceRecorder {
  private readonly running = signal(false);
  private take?: Take;
  private attempt = 0;

  /** From the start of a take to its end, also while it is paused. */
  readonly isRecording = this.running.asReadonly();

  /** Answers false when a stop or another start came while the browser was still asking for the microphone. */
  async start(): Promise<boolean> {
    this.discard();
    const { attempt } = this;
    const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    try {
      if (attempt === this.attempt) this.take = this.record(microphone);
    } finally {
      if (this.take?.recorder.stream !== microphone) closeTracks(microphone);
    }
    return attempt === this.attempt;
  }

  pause(): void {
    if (this.take?.recorder.state === 'recording') this.take.recorder.pause();
  }

  resume(): void {
    if (this.take?.recorder.state === 'paused') this.take.recorder.resume();
  }

  stop(): void {
    this.attempt++;
    if (this.take) this.end(this.take);
  }

  discard(): void {
    this.stop();
    this.take = undefined;
  }

  /** The length of the take by the clock, pauses included. */
  milliseconds(): number {
    return this.take ? (this.take.endTime ?? Date.now()) - this.take.startTime : 0;
  }

  /** The sound of the take, once it has been stopped. */
  async sound(): Promise<Blob | undefined> {
    return this.take?.endTime === undefined ? undefined : this.take.sound;
  }

  private record(microphone: MediaStream): Take {
    const mimeType = TYPES.find((type) => MediaRecorder.isTypeSupported(type));
    const recorder = new MediaRecorder(microphone, { mimeType, audioBitsPerSecond: BITS_PER_SECOND });
    const parts: Blob[] = [];
    recorder.ondataavailable = ({ data }) => parts.push(data);
    const sound = new Promise<Blob>((resolve) => {
      // It also stops by itself, when the microphone is unplugged or taken away.
      recorder.onstop = () => {
        this.end(take);
        const sound = new Blob(parts, { type: parts[0]?.type.split(';')[0] });
        resolve(sound.type === 'audio/webm' ? withStarts(sound).catch(() => sound) : sound);
      };
    });
    recorder.start();
    this.running.set(true);
    const take = { recorder, startTime: Date.now(), sound };
    return take;
  }

  private end(take: Take): void {
    if (take.endTime !== undefined) return;
    take.endTime = Date.now();
    if (take.recorder.state !== 'inactive') take.recorder.stop();
    closeTracks(take.recorder.stream);
    this.running.set(false);
  }
}

/** The same sound, which can be started anywhere. */
async function withStarts(webm: Blob): Promise<Blob> {
  const bytes = new Uint8Array(await webm.arrayBuffer());
  markStarts(bytes);
  return new Blob([bytes], { type: webm.type });
}
