import { computed, inject, signal } from '@angular/core';
import type { Maybe } from '@/basics/values';
import { TICK_MS, lengthInTicks, readTimeline, secondsOf, type MarkingCmd } from '@/records/board/recording';
import { CMD } from '@/records/board/sketchpad';
import type { QuestionReply } from '@/records/question';
import { MediaService } from '@/services/media/media.service';
import type { SoundSignal } from '@/services/media/sound-player';
import { isWebAddress } from '@/services/utils/page';
import { TickClock } from '../tick-clock';

export const REPLAY = { playing: '1', paused: '-1', ended: '2' } as const;

/** Where a replay is shown. */
export interface Stage {
  /** Back to how things stand before the first command. */
  rewind(): void;
  apply(command: MarkingCmd): void;
}

/** Plays the voice of a recorded explanation and, in step with it, its commands. */
export class Playback {
  private readonly media = inject(MediaService);
  private readonly clock = new TickClock((tick) => this.advanceTo(tick));
  private readonly flag = signal<(typeof REPLAY)[keyof typeof REPLAY] | undefined>(undefined);
  private readonly length = signal(0);
  private markingCmd: readonly MarkingCmd[] = [];
  private voiceUrl?: string;
  private appliedCount = 0;
  /** A seek sets the voice to a whole second, which may lie ahead of the clock. */
  private voiceLeadMs = 0;
  private readonly isAwaited = signal(false);

  /** None before the first start. */
  readonly replayFlag = this.flag.asReadonly();
  readonly isPlaying = computed(() => this.flag() === REPLAY.playing);
  /** Whether all stands still until the voice has arrived. */
  readonly isWaiting = computed(() => this.isPlaying() && this.isAwaited());
  /** The next tick to show. */
  readonly tick = this.clock.tick;
  /** In ticks. */
  readonly duration = this.length.asReadonly();

  constructor(private readonly stage: Stage) {}

  /** Halts, and takes another recording or none. `seconds` is the question's duration. */
  load(reply?: Maybe<Pick<QuestionReply, 'voiceUrl' | 'content'>>, seconds?: number): void {
    this.clock.set(0);
    this.flag.set(undefined);
    this.markingCmd = readTimeline(reply?.content);
    this.voiceUrl = reply?.voiceUrl;
    fetchPicturesAhead(this.markingCmd);
    this.length.set(lengthInTicks(seconds, this.markingCmd));
  }

  /** Has every stroke built once, unseen, so that no seek waits for that. */
  prepare(): void {
    this.stage.rewind();
    for (const command of this.markingCmd) if (command.code === CMD.path) this.stage.apply(command);
    this.stage.rewind();
  }

  /** Shows exactly what playing up to this tick shows, and plays on from there. */
  playFrom(tick: number): void {
    const voiceMs = secondsOf(tick) * 1000;
    this.voiceLeadMs = voiceMs - tick * TICK_MS;
    this.media.playMedia(this.voiceUrl, (signal) => this.followVoice(signal));
    this.media.seekToMedia(voiceMs);
    this.clock.set(tick);
    this.flag.set(REPLAY.playing);
    this.stage.rewind();
    this.appliedCount = 0;
    this.applyBefore(tick);
    this.followVoice('go');
  }

  pauseOrResume(): void {
    if (this.flag() === REPLAY.playing) this.pause();
    else if (this.flag() === REPLAY.paused) this.resume();
    else if (this.flag() === REPLAY.ended) this.playFrom(0);
  }

  /** Over a slow line the commands would else stay ahead of the voice to the end. */
  private followVoice(signal: SoundSignal): void {
    this.isAwaited.set(signal === 'wait');
    if (!this.isPlaying()) return;
    if (signal === 'go') this.clock.run();
    else if (signal === 'wait') this.clock.pause();
    else this.pause();
  }

  private pause(): void {
    this.media.pauseMedia();
    this.clock.pause();
    this.flag.set(REPLAY.paused);
    this.applyBefore(this.tick());
  }

  private resume(): void {
    // The clock runs on without a voice that has failed.
    this.media.seekToMedia(this.clock.milliseconds() + this.voiceLeadMs);
    this.media.resumeMedia();
    this.flag.set(REPLAY.playing);
    this.followVoice('go');
  }

  private advanceTo(tick: number): void {
    this.applyBefore(tick);
    const end = Math.max(this.duration(), (this.markingCmd.at(-1)?.timeSeconds ?? 0) + 1);
    if (tick < end || !this.isPlaying()) return;
    this.clock.set(end);
    this.flag.set(REPLAY.ended);
  }

  private applyBefore(tick: number): void {
    while (this.markingCmd[this.appliedCount]?.timeSeconds < tick)
      this.stage.apply(this.markingCmd[this.appliedCount++]);
  }
}

/** The voice doesn't wait for a picture, so each should be there before its tick. */
function fetchPicturesAhead(timeline: readonly MarkingCmd[]): void {
  const urls = timeline.filter(({ code }) => code === 'syncImage').map(({ url }) => String(url));
  for (const src of new Set(urls.filter(isWebAddress))) Object.assign(new Image(), { fetchPriority: 'low', src });
}
