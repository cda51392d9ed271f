import { computed, effect, inject, signal, untracked } from '@angular/core';
import { secondsOf, stamped, type MarkingCmd, type MarkingContent } from '@/records/board/recording';
import type { BoardCommand } from '@/records/board/room-message';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { TickClock } from '../tick-clock';
import { WakingTime } from './waking-time';

export const TIMING = { ready: '0', recording: '1', paused: '-1', stopped: '2' } as const;

type TimingFlag = (typeof TIMING)[keyof typeof TIMING];

/** One attempt at an explanation: the voice, and the timeline that keeps step with it. */
export class Take {
  private readonly media = inject(MediaService);
  private readonly profile = inject(GlobalData).userProfile;
  private readonly utils = inject(Utils);
  private readonly speakerId = this.profile().userId;
  private readonly time = new WakingTime();
  private readonly clock = new TickClock(undefined, () => this.time.now());
  private readonly starting = new OneAtATime();
  private readonly flag = signal<TimingFlag>(TIMING.ready);
  private markingCmd: MarkingCmd[] = [];

  readonly timingFlag = this.flag.asReadonly();
  readonly tick = this.clock.tick;
  readonly hasBegun = computed(() => this.flag() !== TIMING.ready);
  /** Recording or paused. */
  readonly isUnderWay = computed(() => this.flag() === TIMING.recording || this.flag() === TIMING.paused);

  constructor() {
    // The recorder stops by itself when the microphone is unplugged or taken away.
    effect(() => this.isUnderWay() && !this.media.isRecording() && untracked(() => this.endLost()));
  }

  get isBlank(): boolean {
    return !this.markingCmd.length;
  }

  saveCmdData(command: BoardCommand): void {
    this.markingCmd.push(stamped(command, this.clock.now()));
  }

  async startOrPauseTiming(): Promise<void> {
    this.media.stopMedia();
    if (this.flag() === TIMING.ready) await this.starting.run(() => this.start());
    else if (this.flag() === TIMING.recording) this.pause();
    else if (this.flag() === TIMING.paused) this.resume();
  }

  stop(): void {
    if (!this.isUnderWay()) return;
    this.media.stopRecord();
    this.halt();
    this.flag.set(TIMING.stopped);
  }

  private endLost(): void {
    this.stop();
    // A login that ends takes the recording along, and leads to a page of its own.
    if (this.profile().userId === this.speakerId) this.utils.showAlert('提示', '麦克风已断开，录音到此为止');
  }

  /** Forgets everything, also a start that still waits for the microphone. */
  reset(): void {
    this.media.stopRecord();
    this.halt();
    this.clock.set(0);
    this.markingCmd = [];
    this.flag.set(TIMING.ready);
  }

  /** What the reply keeps of it beside the voice. */
  result(): { duration: number; content: string } {
    const content: MarkingContent = { cmdList: this.markingCmd, screen: { w: screen.width, h: screen.height } };
    return { duration: secondsOf(this.clock.now()), content: JSON.stringify(content) };
  }

  private async start(): Promise<void> {
    if (!(await this.media.startReocrd())) return;
    this.clock.set(1);
    this.run();
  }

  private pause(): void {
    this.media.pauseRecord();
    this.halt();
    this.flag.set(TIMING.paused);
  }

  private resume(): void {
    this.media.resumeRecord();
    this.run();
  }

  private run(): void {
    this.time.begin();
    this.clock.run();
    this.flag.set(TIMING.recording);
  }

  private halt(): void {
    this.clock.pause();
    this.time.end();
  }
}
