import { expect, it, onTestFinished, vi } from 'vitest';
import { directUpload } from './direct-upload';

function setUp() {
  const request = {
    upload: {} as { onprogress: (event: object) => void },
    onloadend: () => undefined,
    open: vi.fn(),
    send: vi.fn(),
    abort: vi.fn(() => request.onloadend()),
  };
  vi.useFakeTimers();
  vi.stubGlobal('XMLHttpRequest', function () {
    return request;
  });
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());
  const codes: string[] = [];
  const listening = directUpload(new Blob(['abc']), 'key', 'token').subscribe(({ code }) => codes.push(code));
  return { request, codes, listening };
}

it.each([
  ['has stood still for 20 s', 1_000_000, 20_000],
  ['may still lie in the device, after as long as a slow line needs for it', 3_000_000, 60_000],
])('lets a slow upload take its time, and ends one that %s', (_, last, limit) => {
  const { request, codes } = setUp();
  for (const loaded of [1, 500_000, last]) {
    vi.advanceTimersByTime(19_999);
    request.upload.onprogress({ loaded, total: 3_000_000 });
  }
  vi.advanceTimersByTime(limit - 1);
  expect(codes.splice(0)).toEqual(['ING', 'ING', 'ING']);
  vi.advanceTimersByTime(1);
  expect(codes).toEqual(['ERR']);
});

it('ends the request of an upload that is called off', () => {
  const { request, codes, listening } = setUp();
  listening.unsubscribe();
  expect([request.abort.mock.calls.length, codes]).toEqual([1, []]);
});
