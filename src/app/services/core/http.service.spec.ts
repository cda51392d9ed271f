import type { TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { PageLinks } from './page-link';
import { setUpApp } from '../../../testing/app-test-bed';
import { GlobalData } from './global-data';
import { HttpService, path } from './http.service';

function setUp() {
  const goRoot = vi.fn();
  const app = setUpApp({ stored: { token: 'secret' }, providers: [{ provide: PageLinks, useValue: { goRoot } }] });
  const caller = { next: vi.fn(), error: vi.fn(), complete: vi.fn() };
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

  it('sends the token unless told not to', () => {
    const { http, requestTo } = setUp();
    http.post('/a').subscribe();
    http.post('/b', {}, true).subscribe();
    expect(requestTo('/a').request.headers.get('Authorization')).toBe('Bearer secret');
    expect(requestTo('/b').request.headers.has('Authorization')).toBe(false);
  });

  it('keeps an id inside its path segment and leaves null members out of the query', () => {
    const { http, requestTo } = setUp();
    http.get(path`/qa/${'../logout?x'}`, { title: 'a+b&c', kind: null, page: 0, none: undefined }).subscribe();
    expect(requestTo('/qa/..%2Flogout%3Fx').request.params.toString()).toBe('title=a%2Bb%26c&page=0');
  });
});
