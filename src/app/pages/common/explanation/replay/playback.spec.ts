import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MediaService } from '@/services/media/media.service';
import type { SoundSignal } from '@/services/media/sound-player';
import { Playback, REPLAY } from './playback';

const CONTENT = JSON.stringify([2, 1, 6, 7, 12].map((timeSeconds) => ({ code: '203', timeSeconds })));

function setUp({ content = CONTENT, seconds = 10 } = {}) {
  const media = { playMedia: vi.fn(), seekToMedia: vi.fn(), pauseMedia: vi.fn(), resumeMedia: vi.fn() };
  TestBed.configureTestingModule({ providers: [{ provide: MediaService, useValue: media }] });
  const shown: number[] = [];
  const playback = TestBed.runInInjectionContext(
    () => new Playback({ rewind: () => shown.splice(0), apply: ({ timeSeconds }) => shown.push(timeSeconds) }),
  );
  playback.load({ voiceUrl: 'voice', content }, seconds);
  return { playback, media, shown };
}

describe('a playback', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('shows the commands of a tick when that tick is over, and stands still in a pause', () => {
    const { playback, media, shown } = setUp();
    playback.playFrom(0);
    vi.advanceTimersByTime(1499);
    expect(shown).toEqual([1]);
    playback.pauseOrResume();
    vi.advanceTimersByTime(60_000);
    expect(shown).toEqual([1]);
    expect(media.pauseMedia).toHaveBeenCalledOnce();
    playback.pauseOrResume();
    vi.advanceTimersByTime(1);
    expect(shown).toEqual([1, 2]);
    expect(media.seekToMedia).toHaveBeenLastCalledWith(1499);
  });

  it('seeks both ways to what lies before the tick, with the voice on the next whole second', () => {
    const { playback, media, shown } = setUp();
    playback.playFrom(15);
    playback.pauseOrResume();
    playback.playFrom(7);
    expect([playback.replayFlag(), shown]).toEqual([REPLAY.playing, [1, 2, 6]]);
    expect(media.seekToMedia).toHaveBeenLastCalledWith(4000);
    vi.advanceTimersByTime(500);
    expect(shown).toEqual([1, 2, 6, 7]);
  });

  it('waits for a tap when the browser refuses the voice, unless the replay was left meanwhile', () => {
    const { playback, media, shown } = setUp();
    playback.playFrom(0);
    const tell: (signal: SoundSignal) => void = media.playMedia.mock.lastCall?.[1];
    tell('stop');
    vi.advanceTimersByTime(60_000);
    expect([playback.replayFlag(), playback.tick(), shown]).toEqual([REPLAY.paused, 0, []]);
    playback.pauseOrResume();
    vi.advanceTimersByTime(1000);
    expect([media.resumeMedia.mock.calls.length, shown]).toEqual([1, [1]]);
    playback.load();
    tell('stop');
    expect(playback.replayFlag()).toBeUndefined();
  });

  it('stands still until its voice has arrived, but not for one that is over after a pause', () => {
    const { playback, media, shown } = setUp();
    playback.playFrom(0);
    const tell: (signal: SoundSignal) => void = media.playMedia.mock.lastCall?.[1];
    tell('wait');
    vi.advanceTimersByTime(20_000);
    expect([playback.isWaiting(), playback.tick(), shown]).toEqual([true, 0, []]);
    tell('go');
    vi.advanceTimersByTime(1000);
    expect([playback.isWaiting(), shown]).toEqual([false, [1]]);
    tell('wait');
    playback.pauseOrResume();
    playback.pauseOrResume();
    vi.advanceTimersByTime(500);
    expect([playback.isWaiting(), shown]).toEqual([false, [1, 2]]);
  });

  it('catches up after timers have been held back', () => {
    const { playback, shown } = setUp({ seconds: 900 });
    playback.playFrom(0);
    const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 600_000);
    vi.advanceTimersByTime(500);
    later.mockRestore();
    expect([playback.tick(), shown]).toEqual([1200, [1, 2, 6, 7, 12]]);
  });

  it.each([
    ['with the question’s duration', { seconds: 10 }, 20],
    ['only after a command beyond it', { seconds: 3 }, 13],
    ['with the voice alone when the content is unreadable', { content: '{"cmd', seconds: 4 }, 8],
    ['at its first tick when it has nothing', { content: '', seconds: 0 }, 1],
  ])('ends %s, and then plays again', (_, recording, end) => {
    const { playback, media, shown } = setUp(recording);
    playback.playFrom(0);
    vi.advanceTimersByTime(end * 500 - 1);
    expect(playback.replayFlag()).toBe(REPLAY.playing);
    vi.advanceTimersByTime(1);
    expect([playback.replayFlag(), vi.getTimerCount()]).toEqual([REPLAY.ended, 0]);
    playback.pauseOrResume();
    expect([playback.replayFlag(), playback.tick(), shown]).toEqual([REPLAY.playing, 0, []]);
    expect(media.playMedia.mock.calls.map(([url]) => url)).toEqual(['voice', 'voice']);
  });
});
