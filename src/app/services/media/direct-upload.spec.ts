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

it('lets a slow upload take its time, and ends one that has stood still for 20 s', () => {
  const { request, codes } = setUp();
  for (const loaded of [1, 2, 3]) {
    vi.advanceTimersByTime(19_999);
    request.upload.onprogress({ loaded, total: 3 });
  }
  expect(codes.splice(0)).toEqual(['ING', 'ING', 'ING']);
  vi.advanceTimersByTime(20_000);
  expect(codes).toEqual(['ERR']);
});

it('ends the request of an upload that is called off', () => {
  const { request, codes, listening } = setUp();
  listening.unsubscribe();
  expect([request.abort.mock.calls.length, codes]).toEqual([1, []]);
});
