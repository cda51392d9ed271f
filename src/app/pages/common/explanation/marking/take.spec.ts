import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { readTimeline } from '@/records/board/recording';
import { GlobalData } from '@/services/core/global-data';
import { MediaService } from '@/services/media/media.service';
import { Utils } from '@/services/utils/utils';
import { TIMING, Take } from './take';

function setUp({ hasMicrophone = true } = {}) {
  const isRecording = signal(false);
  const media = {
    isRecording,
    startReocrd: vi.fn(async () => (isRecording.set(hasMicrophone), hasMicrophone)),
    stopRecord: () => isRecording.set(false),
    pauseRecord: vi.fn(),
    resumeRecord: vi.fn(),
    stopMedia: vi.fn(),
  };
  const utils = { showAlert: vi.fn() };
  const profile = signal<{ userId: string | null }>({ userId: 'teacher' });
  const providers = [
    { provide: GlobalData, useValue: { userProfile: profile } },
    { provide: MediaService, useValue: media },
    { provide: Utils, useValue: utils },
  ];
  TestBed.configureTestingModule({ providers });
  const take = TestBed.runInInjectionContext(() => new Take());
  return {
    take,
    media,
    utils,
    profile,
    draw: (id: string) => take.saveCmdData({ code: '203', id }),
    ticks: () =>
      Object.fromEntries(readTimeline(take.result().content).map(({ id, timeSeconds }) => [id, timeSeconds])),
  };
}

describe('a take', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it('stamps commands with the time without its pauses, and lasts 11 s when stopped after 10.2', async () => {
    const { take, media, draw, ticks } = setUp();
    draw('before');
    await take.startOrPauseTiming();
    draw('first');
    vi.advanceTimersByTime(3400);
    await take.startOrPauseTiming();
    vi.advanceTimersByTime(60_000);
    draw('paused');
    await take.startOrPauseTiming();
    vi.advanceTimersByTime(100);
    draw('resumed');
    vi.advanceTimersByTime(6700);
    take.stop();
    vi.advanceTimersByTime(60_000);
    draw('after');

    expect(ticks()).toEqual({ before: 2, first: 1, paused: 7, resumed: 8, after: 21 });
    expect(take.result().duration).toBe(11);
    expect([media.pauseRecord, media.resumeRecord].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  });

  it('keeps step for ten minutes in which no timer fires', async () => {
    const { take, draw, ticks } = setUp();
    await take.startOrPauseTiming();
    vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 600_000);
    draw('late');
    expect(ticks()).toEqual({ late: 1201 });
  });

  it.each<[string, number | undefined, number, number]>([
    ['leaves out a minute’s sleep', 0, 60_000, 0],
    ['leaves it out though a wireless headset has opened 3 s late', 3000, 60_000, 0],
    ['leaves out none while no timer fires, but the sound goes on', 0, 0, 60_000],
    ['leaves out none on a device whose sound never begins', Infinity, 60_000, 60_000],
    ['leaves out none on a device without such a clock', undefined, 60_000, 60_000],
  ])('%s', async (_, opensAfterMs, sleepMs, countedMs) => {
    const { take, draw, ticks } = setUp();
    const now = performance.now.bind(performance);
    let [stoodMs, sleptMs] = [0, 0];
    vi.spyOn(performance, 'now').mockImplementation(() => now() + stoodMs);
    const close = vi.fn(() => Promise.reject(new Error('closed')));
    if (opensAfterMs !== undefined)
      vi.stubGlobal(
        'AudioContext',
        class {
          private readonly opensAt = performance.now() - sleptMs + (opensAfterMs ?? 0);
          readonly resume = async () => undefined;
          readonly close = close;
          get currentTime(): number {
            return Math.max(0, performance.now() - sleptMs - this.opensAt) / 1000;
          }
        },
      );
    const standStill = () => {
      stoodMs += 60_000;
      sleptMs += sleepMs;
    };
    await take.startOrPauseTiming();
    vi.advanceTimersByTime(10_000);
    draw('before');
    standStill();
    vi.advanceTimersByTime(5000);
    draw('after');
    await take.startOrPauseTiming();
    standStill();
    await take.startOrPauseTiming();
    vi.advanceTimersByTime(5000);
    draw('resumed');
    take.stop();
    expect(ticks()).toEqual({ before: 21, after: 31 + countedMs / 500, resumed: 41 + countedMs / 500 });
    expect(close).toHaveBeenCalledTimes(opensAfterMs === undefined ? 0 : 2);
  });

  it('stays ready without a microphone, and asks for it once for a double tap', async () => {
    const { take, media } = setUp({ hasMicrophone: false });
    await Promise.all([take.startOrPauseTiming(), take.startOrPauseTiming()]);
    vi.advanceTimersByTime(5000);
    expect([take.timingFlag(), take.tick()]).toEqual([TIMING.ready, 0]);
    expect(media.startReocrd).toHaveBeenCalledOnce();
  });

  it('ends when the microphone is lost, and keeps what it has', async () => {
    const { take, media, utils, draw, ticks } = setUp();
    await take.startOrPauseTiming();
    vi.advanceTimersByTime(2000);
    draw('kept');
    media.isRecording.set(false);
    TestBed.tick();
    vi.advanceTimersByTime(5000);
    expect([take.timingFlag(), take.result().duration, ticks()]).toEqual([TIMING.stopped, 3, { kept: 5 }]);
    expect(utils.showAlert).toHaveBeenCalledExactlyOnceWith('提示', '麦克风已断开，录音到此为止');
  });

  it.each<[string, (parts: ReturnType<typeof setUp>) => unknown]>([
    ['he stops it himself', ({ take }) => take.stop()],
    ['he leaves', ({ take }) => take.reset()],
    ['his login does', ({ media, profile }) => [profile.set({ userId: null }), media.isRecording.set(false)]],
  ])('ends without a word when %s', async (_, end) => {
    const parts = setUp();
    await parts.take.startOrPauseTiming();
    TestBed.tick();
    end(parts);
    TestBed.tick();
    expect([parts.take.isUnderWay(), parts.utils.showAlert.mock.calls]).toEqual([false, []]);
  });
});
