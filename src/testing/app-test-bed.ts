import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import type { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { onTestFinished, vi } from 'vitest';
import { MODALS, PAGES } from '@/app.pages';
import { GlobalData } from '@/services/core/global-data';
import { SCREENS } from '@/services/core/page-link';

export const USER_AGENTS = {
  phone: 'Mozilla/5.0 (Linux; Android 14; K) Chrome/140.0.0.0 Mobile Safari/537.36',
  tablet: 'Mozilla/5.0 (Linux; Android 14; K) Chrome/140.0.0.0 Safari/537.36',
};

export function useUserAgent(userAgent: string): void {
  const spy = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent);
  onTestFinished(() => spy.mockRestore());
}

/** The app's real services over a fake network, on a device whose storage holds nothing but `stored` as its profile. */
export function setUpApp({ stored, providers = [] }: { stored?: object | string; providers?: Provider[] } = {}) {
  // Services fetch screens ahead, and one that is still loading when its test file ends fails the next file.
  onTestFinished(() => vi.dynamicImportSettled());
  localStorage.clear();
  if (stored)
    localStorage.setItem(GlobalData.storageName, typeof stored === 'string' ? stored : JSON.stringify(stored));
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([{ path: '**', children: [] }]),
      { provide: SCREENS, useValue: { ...PAGES, ...MODALS } },
      providers,
    ],
  });
  const network = TestBed.inject(HttpTestingController);
  return {
    network,
    /** The one running request to this path of the API. */
    requestTo: (path: string) => network.expectOne(({ url }) => url === GlobalData.openApiUrl + path),
  };
}

/** What a request answers after silence. */
export const silence = (msg = '访问超时') => ({ code: 0, msg, isSilence: true as const });
