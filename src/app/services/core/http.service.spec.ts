import { HttpEventType } from '@angular/common/http';
import type { TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { PageLinks } from './page-link';
import { setUpApp } from '../../../testing/app-test-bed';
import { LoginState } from '@/services/login/login-state';
import { GlobalData } from './global-data';
import { HttpService, path } from './http.service';

function setUp() {
  const goRoot = vi.fn();
  const app = setUpApp({ stored: { token: 'secret' }, providers: [{ provide: PageLinks, useValue: { goRoot } }] });
  const caller = { next: vi.fn(), error: vi.fn(), complete: vi.fn() };
  TestBed.inject(LoginState);
  return { ...app, goRoot, caller, http: TestBed.inject(HttpService) };
}

const status = (status: number) => (request: TestRequest) => request.flush('', { status, statusText: 'No' });

describe('HttpService', () => {
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it.each<[string, boolean, (request: TestRequest) => unknown]>([
    ['请求失败，请检查网络是否正常连接！', true, (request) => request.error(new ProgressEvent('error'))],
    ['请求失败，Token失效', false, status(401)],
    ['请求失败，未找到请求地址', false, status(404)],
    ['请求失败，服务器出错，请稍后再试', false, status(500)],
    ['请求发生异常', true, status(502)],
    ['请求发生异常', true, status(503)],
    ['请求发生异常', true, status(504)],
    ['请求发生异常', false, (request) => request.flush(null)],
    ['访问超时，请检查网络是否正常连接！', true, () => vi.advanceTimersByTime(8000)],
  ])('answers a failure with "%s", knows whether it was silence (%s), and logs no secret', (msg, isSilence, fail) => {
    vi.useFakeTimers();
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const { http, caller, requestTo, goRoot } = setUp();
    http.post('/a', { password: 'secret' }).subscribe(caller);
    vi.advanceTimersByTime(7999);
    fail(requestTo('/a'));
    expect(caller.next.mock.calls).toEqual([[{ code: 0, msg, ...(isSilence && { isSilence }) }]]);
    expect(caller.complete).toHaveBeenCalled();
    expect(goRoot).not.toHaveBeenCalled();
    expect(JSON.stringify(warn.mock.calls)).not.toContain('secret');
  });

  describe('what is large', () => {
    const [up, down] = [HttpEventType.UploadProgress, HttpEventType.DownloadProgress] as const;

    /** Sends 1.5 MB, or gets them, and lets the pauses pass before each event. */
    function follow(events: [pause: number, type: typeof up | typeof down, loaded: number][]) {
      vi.useFakeTimers();
      vi.spyOn(console, 'warn').mockReturnValue();
      const { http, caller, requestTo } = setUp();
      const onProgress = vi.fn();
      http.post('/a', {}, { onProgress }).subscribe(caller);
      const request = requestTo('/a');
      for (const [pause, type, loaded] of events) {
        vi.advanceTimersByTime(pause);
        if (!request.cancelled) request.event({ type, loaded, total: type === up ? 1_500_000 : undefined });
      }
      return { caller, request, onProgress };
    }

    it.each([
      ['up', up],
      ['down', down],
    ])('takes its time on the way %s, at 50 KB/s', (_, type) => {
      const seconds = Array.from({ length: 30 }, (_, second) => 50_000 * (second + 1));
      const { caller, request, onProgress } = follow(seconds.map((loaded) => [1000, type, loaded]));
      // A server may have much to do with it.
      vi.advanceTimersByTime(19_999);
      request.flush({ code: 200 });
      expect(caller.next.mock.calls).toEqual([[{ code: 200 }]]);
      expect(onProgress.mock.calls.map(([{ loaded }]) => loaded)).toEqual(seconds);
    });

    it.each<[string, number, Parameters<typeof follow>[0]]>([
      ['has not begun to move', 8000, []],
      ['was only handed to the device', 8000, [[0, up, 300]]],
      ['has stopped on its way up', 20_000, [[7999, up, 700_000]]],
      // The device has taken all, and a line of 50 KB/s would need 30 s for it.
      ['was sent without an answer', 50_000, [[7999, up, 1_500_000]]],
      ['has stopped on its way down', 20_000, [[7999, down, 1000]]],
    ])('fails when it %s, after %i ms', (_, ms, events) => {
      const { caller } = follow(events);
      vi.advanceTimersByTime(ms - 1);
      expect(caller.next).not.toHaveBeenCalled();
      vi.advanceTimersByTime(1);
      expect(caller.next.mock.calls).toEqual([[expect.objectContaining({ isSilence: true })]]);
    });
  });

  it('leaves for the login page once when the login has expired, and answers nobody', () => {
    const { http, caller, requestTo, goRoot } = setUp();
    for (const address of ['/a', '/b', '/c']) http.get(address).subscribe(caller);
    requestTo('/a').flush({ code: 401, msg: '过期' });
    requestTo('/b').flush({ code: 401, msg: '过期' });
    requestTo('/c').flush({ code: 500, msg: '出错' });
    expect(goRoot.mock.calls).toEqual([['/login']]);
    expect(Object.values(caller).flatMap((handler) => handler.mock.calls)).toEqual([]);
  });

  it('takes neither an answer nor a refusal that belongs to an older token', () => {
    const { http, caller, requestTo, goRoot } = setUp();
    for (const address of ['/a', '/b']) http.get(address).subscribe(caller);
    TestBed.inject(GlobalData).updateUserProfile({ token: 'newer' });
    requestTo('/a').flush({ code: 200 });
    requestTo('/b').flush({ code: 401 });
    expect([goRoot.mock.calls, caller.next.mock.calls]).toEqual([[], []]);
  });

  it('reads ids as texts, and sums as numbers', () => {
    const { http, caller, requestTo } = setUp();
    http.get('/a').subscribe(caller);
    http.sum('/b', {}).subscribe(caller);
    requestTo('/a').flush({ code: 200, data: 7 });
    requestTo('/b').flush({ code: 200, data: 7 });
    expect(caller.next.mock.calls.flat()).toEqual([
      { code: 200, data: '7' },
      { code: 200, data: 7 },
    ]);
  });

  it('reads a list that comes as null, or not at all, as an empty one', () => {
    const { http, caller, requestTo } = setUp();
    http.getList('/a').subscribe(caller);
    http.postList('/b').subscribe(caller);
    requestTo('/a').flush({ code: 200, data: null });
    requestTo('/b').flush({ code: 200 });
    expect(caller.next.mock.calls.flat()).toEqual([
      { code: 200, data: [] },
      { code: 200, data: [] },
    ]);
  });

  it('sends the token unless told not to', () => {
    const { http, requestTo } = setUp();
    http.post('/a').subscribe();
    http.post('/b', {}, { noToken: true }).subscribe();
    expect(requestTo('/a').request.headers.get('Authorization')).toBe('Bearer secret');
    expect(requestTo('/b').request.headers.has('Authorization')).toBe(false);
  });

  it('keeps an id inside its path segment and leaves null members out of the query', () => {
    const { http, requestTo } = setUp();
    http.get(path`/qa/${'../logout?x'}`, { title: 'a+b&c', kind: null, page: 0, none: undefined }).subscribe();
    expect(requestTo('/qa/..%2Flogout%3Fx').request.params.toString()).toBe('title=a%2Bb%26c&page=0');
  });
});
