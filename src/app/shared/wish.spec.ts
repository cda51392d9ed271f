import type { TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { ApiResponse, Once } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { HttpService } from '@/services/core/http.service';
import { setUpApp } from '../../testing/app-test-bed';
import { Wish } from './wish';

type Draft = { txt: string };
type End = (request: TestRequest) => void;

const OK = { code: 200 } as const;
const SILENCE = { code: 0, msg: '超时' };
const lose: End = (request) => request.error(new ProgressEvent('error'));
const agree: End = (request) => request.flush(OK);
const refuse: End = (request) => request.flush({ code: 500, msg: '余额不足' });

function setUp() {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.spyOn(console, 'warn').mockReturnValue();
  const { network } = setUpApp({ stored: { token: 'secret' } });
  const http = TestBed.inject(HttpService);
  const wish = new Wish();
  const say = (txt = '好', findDone?: () => Promise<ApiResponse | undefined>) =>
    firstValueFrom(wish.post((body: Once<Draft>) => http.post('/a', body), { txt }, { findDone }));
  /** Lets `end` answer what is sent, and gives the ids under which it went. */
  const answer = async (end: End) => {
    const requests = network.match(() => true);
    requests.forEach(end);
    await Promise.resolve();
    return requests.map(({ request }) => request.body.requestId as string);
  };
  const send = async (end: End, txt?: string) => {
    const said = say(txt);
    const [id] = await answer(end);
    await said;
    return id;
  };
  return { wish, say, answer, send };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each<[string, boolean, (app: ReturnType<typeof setUp>) => unknown]>([
  ['a second silence', true, ({ send }) => send(lose)],
  ['4 minutes', true, () => vi.advanceTimersByTime(4 * 60_000)],
  ['a day', true, () => vi.advanceTimersByTime(24 * 3600_000)],
  ['its answer', false, ({ send }) => send(agree)],
  ['its refusal', false, ({ send }) => send(refuse)],
  ['something else was said', false, ({ send }) => send(lose, '在吗')],
  ['it was given up', false, ({ wish }) => wish.end()],
])('after %s, what had no answer is still the same wish: %s', async (_, isSame, happen) => {
  const app = setUp();
  const id = await app.send(lose);
  expect(id).toMatch(/^\w{20}$/);
  await happen(app);
  expect((await app.send(agree)) === id).toBe(isSame);
});

it('is one request for two taps at once and under a renewed token, and another when it is said again', async () => {
  const { say, answer, send } = setUp();
  const taps = [say(), say()];
  const first = await answer((request) => {
    TestBed.inject(GlobalData).renewToken('renewed');
    request.flush({ code: 401 });
  });
  const second = await answer(agree);
  await Promise.all(taps);
  expect([...first, ...second]).toEqual(Array(4).fill(first[0]));
  expect(await send(agree)).not.toBe(first[0]);
});

describe('where its work can be looked for', () => {
  it.each<[string, ApiResponse | undefined, string, ApiResponse, number]>([
    ['has worked', OK, '好', OK, 0],
    ['is unknown', undefined, '好', OK, 1],
    ['can’t be told for a fault', { code: 500, msg: '出错' }, '好', OK, 1],
    ['can’t be told over a silent line', SILENCE, '好', SILENCE, 0],
    ['has worked', OK, '不好', { code: 500, msg: '上一次操作已成功，请核对后再继续' }, 0],
    ['is unknown', undefined, '不好', OK, 1],
  ])('a silent try that %s (%o) lets "%s" answer %o', async (_, found, words, expected, count) => {
    const { say, answer } = setUp();
    const findDone = vi.fn(async (): Promise<ApiResponse | undefined> => SILENCE);
    const silent = say('好', findDone);
    await answer(lose);
    expect(await silent).toMatchObject({ code: 0 });

    findDone.mockResolvedValue(found);
    const said = say(words);
    await vi.waitFor(() => expect(findDone).toHaveBeenCalledTimes(2));
    await Promise.resolve();
    expect([await answer(agree), await said]).toEqual([Array(count).fill(expect.any(String)), expected]);
  });

  it('a try that has worked in silence is answered at once', async () => {
    const { wish, say, answer } = setUp();
    const said = say('好', async () => OK);
    await answer(lose);
    expect([await said, wish.isUnanswered()]).toEqual([OK, false]);
  });
});
