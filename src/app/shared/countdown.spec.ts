import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Countdown } from './countdown';

describe('Countdown', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  function start(seconds: number) {
    const onEnd = vi.fn();
    const countdown = TestBed.runInInjectionContext(() => new Countdown());
    countdown.start(seconds, onEnd);
    return { countdown, onEnd };
  }

  it('catches up with the clock after its timers were held back, and ends once', () => {
    const { countdown, onEnd } = start(60);
    vi.setSystemTime(Date.now() + 45_000);
    vi.advanceTimersByTime(1000);
    expect(countdown.seconds()).toBe(14);
    vi.advanceTimersByTime(60_000);
    expect([countdown.seconds(), onEnd.mock.calls.length]).toEqual([0, 1]);
  });

  it('never ends after its creator is gone', () => {
    const { onEnd } = start(1);
    TestBed.resetTestingModule();
    vi.advanceTimersByTime(2000);
    expect(onEnd).not.toHaveBeenCalled();
  });
});
