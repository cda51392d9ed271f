import { Location } from '@angular/common';
import { provideLocationMocks } from '@angular/common/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { onTestFinished, vi } from 'vitest';
import { GlobalData } from '@/services/core/global-data';
import { NativeService } from '@/services/native/native.service';
import { Overlays } from '@/services/core/overlays';
import { CallScreens } from '@/services/push/call-screens';
import { PushDispatcher } from '@/services/push/push-dispatcher';
import { StateService } from '@/services/core/state.service';
import { PageLinks } from '@/services/core/page-link';
import { setUpApp } from './app-test-bed';

const EVENTS = ['SOLVE', 'SOLVE_CANCEL', 'CALL', 'CHAT', 'URGE', 'VOIP_BINDING'] as const;

export const offer = (tid: string) => ({ type: 'solve', code: '1', tid, uid: 'pupil' }) as const;
export const signal = <Code extends string>(code: Code, userId: string) => ({ type: 'call', code, userId }) as const;

/** The real dispatcher for the user "me", on a clock that stands still. What the user would notice goes to `seen`. */
export function setUpPush() {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const seen: string[] = [];
  const news: (() => Promise<void>)[] = [];
  const overlays = {
    showToast: (text: string) => seen.push(`toast ${text}`),
    showAlert: (header: string) => seen.push(`alert ${header}`),
    showNews: (text: string, follow: () => Promise<void>) => {
      seen.push(`news ${text}`);
      news.push(follow);
    },
    arriving: () => 0,
    ...Object.fromEntries(
      ['showLoading', 'dismissLoading', 'confirm', 'choose', 'dismissModal', 'dismissAll'].map((name) => [
        name,
        vi.fn(),
      ]),
    ),
  };
  const app = setUpApp({
    stored: { userId: 'me', userName: '我', token: 'token' },
    providers: [provideLocationMocks(), { provide: Overlays, useValue: overlays }],
  });
  const [router, native, globalData] = [
    TestBed.inject(Router),
    TestBed.inject(NativeService),
    TestBed.inject(GlobalData),
  ];
  const [dispatcher, state] = [TestBed.inject(PushDispatcher), TestBed.inject(StateService)];
  const modal = vi.spyOn(TestBed.inject(PageLinks), 'modal').mockImplementation(() => {
    seen.push('modal');
    return new Promise(() => undefined);
  });
  vi.spyOn(native, 'startRingtone').mockImplementation(() => seen.push('ring'));
  vi.spyOn(native, 'closeRingtone').mockImplementation(() => seen.push('silence'));
  EVENTS.forEach((name) => globalData.addEventListener(`EVNET_${name}`, () => seen.push(name)));
  return {
    ...app,
    seen,
    /** What the buttons of the news lead to. */
    news,
    modal,
    router,
    native,
    globalData,
    dispatcher,
    state,
    location: TestBed.inject(Location),
    screens: TestBed.inject(CallScreens),
    receive: (message: object, age = 0) =>
      dispatcher.dispatch({ message: JSON.stringify(message), time: Date.now() - age }),
    /** The signals posted to the relay since the last look, each with its receiver. */
    relayed: () =>
      app.network
        .match(({ url }) => url.endsWith('/sendPtpMessage'))
        .map(({ request: { body } }) => ({ to: body.to, ...JSON.parse(body.data) })),
  };
}
