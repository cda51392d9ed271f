import { provideLocationMocks } from '@angular/common/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { setUpApp } from '../testing/app-test-bed';
import { AppComponent } from './app.component';
import { NativeService } from './services/native/native.service';
import { NetService } from './services/net/net.service';
import { Overlays } from './services/core/overlays';
import { PushService } from './services/push/push.service';
import { Utils } from './services/utils/utils';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** The started app on a clock that stands still. What it asks of the shell, push and the room goes to `seen`. */
async function startAt(url: string) {
  setUpApp({ providers: [provideLocationMocks()] });
  const seen: string[] = [];
  const [native, platform] = [TestBed.inject(NativeService), TestBed.inject(Platform)];
  vi.spyOn(TestBed.inject(Overlays), 'loadKit').mockReturnValue(new Promise(() => undefined));
  vi.spyOn(TestBed.inject(PushService), 'loadPushMessage').mockImplementation(() => seen.push('replay'));
  vi.spyOn(TestBed.inject(NetService), 'reconnect').mockImplementation(() => seen.push('reconnect'));
  vi.spyOn(native, 'setBackgroundRunning').mockImplementation(({ flag }) => seen.push(`background ${flag}`));
  vi.spyOn(native, 'exitApp').mockImplementation(() => seen.push('exit'));
  TestBed.runInInjectionContext(() => new AppComponent());
  await platform.ready();
  await TestBed.inject(Router).navigateByUrl(url);
  vi.useFakeTimers();
  return { seen, platform };
}

describe('AppComponent', () => {
  it('replays stored pushes at the start, and 400 ms after the room is back from the background', async () => {
    const { seen, platform } = await startAt('/phone/home');
    platform.pause.next();
    vi.advanceTimersByTime(1000);
    platform.resume.next();
    vi.advanceTimersByTime(399);
    expect(seen.splice(0)).toEqual(['replay', 'background YES', 'background NO', 'reconnect']);
    vi.advanceTimersByTime(1);
    expect(seen).toEqual(['replay']);
  });

  it.each([
    { url: '/login', pauses: [1999], leaves: true },
    { url: '/login', pauses: [2000], leaves: false },
    { url: '/login-pad/reg', pauses: [2500, 1500], leaves: true },
    { url: '/phone/home', pauses: [100, 100], leaves: false },
    { url: '/login', pauses: [100], isFocusMode: true, leaves: false },
  ])('back presses: %j', async ({ url, pauses, isFocusMode = false, leaves }) => {
    const { seen, platform } = await startAt(url);
    TestBed.inject(Utils).isFocusMode = isFocusMode;
    for (const pause of [0, ...pauses]) {
      expect(seen).not.toContain('exit');
      vi.advanceTimersByTime(pause);
      platform.backButton.next({ register: () => undefined });
    }
    expect(seen.includes('exit')).toBe(leaves);
  });
});
