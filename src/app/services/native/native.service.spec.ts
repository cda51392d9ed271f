import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { AgoraService } from '@/services/rtc/agora.service';
import { NativeService } from './native.service';
import type { RtcCallOptions } from './plugins/voip-plugin';

const CALL: RtcCallOptions = { roomId: 'A1', localId: '7', initiator: '0', videoEnable: true, token: 'pass' };

function setUp() {
  const agora = { init: vi.fn(), joinRoom: vi.fn(), onLeave: vi.fn() };
  setUpApp({ providers: [{ provide: AgoraService, useValue: agora }] });
  vi.useFakeTimers();
  return { agora, native: TestBed.inject(NativeService) };
}

describe('NativeService in a browser', () => {
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('counts permissions as granted and leaves what only the shell can do unanswered', async () => {
    const { native } = setUp();
    const caller = { next: vi.fn(), error: vi.fn() };
    native.loadApps(null).subscribe(caller);
    expect(await firstValueFrom(native.isMobile())).toBe(false);
    expect(await firstValueFrom(native.requestPermissions({ type: 'checkMC' }))).toEqual({ code: 200 });
    await vi.runAllTimersAsync();
    expect([caller.next.mock.calls, caller.error.mock.calls]).toEqual([[], []]);
  });

  it('answers a call at once and joins two seconds later', async () => {
    const { native, agora } = setUp();
    expect(await firstValueFrom(native.call(CALL))).toEqual({});
    vi.advanceTimersByTime(1999);
    expect(agora.joinRoom).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(agora.joinRoom).toHaveBeenCalledExactlyOnceWith(CALL);
  });

  it.each([0, 1999])('never joins a call that was hung up after %i ms', async (ms) => {
    const { native, agora } = setUp();
    native.call(CALL).subscribe();
    if (ms) await vi.advanceTimersByTimeAsync(ms);
    native.hangup(null).subscribe();
    await vi.runAllTimersAsync();
    expect(agora.onLeave).toHaveBeenCalled();
    expect(agora.joinRoom).not.toHaveBeenCalled();
  });

  it.each([
    ['https://example.com/lesson', true],
    ['HTTPS://example.com', true],
    ['http://example.com/?next=https', true],
    ['http://example.com', false],
    ['javascript:alert("https")', false],
    ['', false],
  ])('opens "%s" in a tab without opener: %s', async (url, opens) => {
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    const answer = await firstValueFrom(setUp().native.openWebpage(url));
    expect(answer).toEqual(opens ? { code: 200 } : { code: 500, msg: '访问地址异常' });
    expect(open.mock.calls).toEqual(opens ? [[url, '_blank', 'noopener']] : []);
  });

  it('rings in one loop until it is closed, and takes a ban on sound quietly', () => {
    const { native } = setUp();
    const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockRejectedValue(new Error('not allowed'));
    const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockReturnValue();
    native.startRingtone();
    native.startRingtone();
    native.closeRingtone();
    expect(pause.mock.contexts).toMatchObject([{ loop: true }]);
    expect(play.mock.contexts.every((audio) => audio === pause.mock.contexts[0])).toBe(true);
  });
});
