import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { ApiResponse } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { HttpService } from '@/services/core/http.service';
import { silence } from '../../testing/app-test-bed';
import { withScriptedServer } from '../../testing/scripted-server';
import { Wish } from './wish';

const OK = { code: 200 } as const;
const REFUSED = { code: 500, msg: '余额不足' };
const SILENT = silence();

function setUp() {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { subject: wish, take, reply } = withScriptedServer(() => new Wish());
  const http = TestBed.inject(HttpService);
  const say = (txt = '好', findDone?: () => Promise<ApiResponse | undefined>) =>
    firstValueFrom(wish.post((body) => http.post('/a', body), { txt }, { findDone }));
  /** Answers what is sent, and gives the ids under which it went. */
  const answer = async (answer: ApiResponse) =>
    ((await reply('/a', answer)) as { requestId: string }[]).map(({ requestId }) => requestId);
  const send = async (answered: ApiResponse, txt?: string) => {
    void say(txt);
    return (await answer(answered))[0];
  };
  return { wish, take, say, answer, send };
}

afterEach(() => void vi.useRealTimers());

it.each<[string, boolean, (app: ReturnType<typeof setUp>) => unknown]>([
  ['a second silence', true, ({ send }) => send(SILENT)],
  ['4 minutes', true, () => vi.advanceTimersByTime(4 * 60_000)],
  ['a day', true, () => vi.advanceTimersByTime(24 * 3600_000)],
  ['its answer', false, ({ send }) => send(OK)],
  ['its refusal', false, ({ send }) => send(REFUSED)],
  ['something else was said', false, ({ send }) => send(SILENT, '在吗')],
  ['it was given up', false, ({ wish }) => wish.end()],
])('after %s, what had no answer is still the same wish: %s', async (_, isSame, happen) => {
  const app = setUp();
  const id = await app.send(SILENT);
  expect(id).toMatch(/^\w{20}$/);
  await happen(app);
  expect((await app.send(OK)) === id).toBe(isSame);
});

it('is one request for two taps at once and under a renewed token, and another when it is said again', async () => {
  const { say, answer, send } = setUp();
  TestBed.inject(GlobalData).updateUserProfile({ token: 'former' });
  void say();
  void say();
  TestBed.inject(GlobalData).renewToken('renewed');
  const ids = [...(await answer({ code: 401, msg: '过期' })), ...(await answer(OK))];
  expect(ids).toEqual(Array(4).fill(ids[0]));
  expect(await send(OK)).not.toBe(ids[0]);
});

describe('where its work can be looked for', () => {
  it.each<[string, ApiResponse | undefined, string, ApiResponse, number]>([
    ['has worked', OK, '好', OK, 0],
    ['is unknown', undefined, '好', OK, 1],
    ['can’t be told for a fault', REFUSED, '好', OK, 1],
    ['can’t be told over a silent line', SILENT, '好', SILENT, 0],
    ['has worked', OK, '不好', { code: 500, msg: '上一次操作已成功，请核对后再继续' }, 0],
    ['is unknown', undefined, '不好', OK, 1],
  ])('a silent try that %s (%o) lets "%s" answer %o', async (_, found, words, expected, count) => {
    const { take, say, answer } = setUp();
    const findDone = vi.fn(async (): Promise<ApiResponse | undefined> => SILENT);
    const silent = say('好', findDone);
    await answer(SILENT);
    expect(await silent).toEqual(SILENT);

    findDone.mockResolvedValue(found);
    const said = say(words);
    const sent = await take('/a');
    sent.forEach((request) => request.flush(OK));
    expect([sent.length, await said]).toEqual([count, expected]);
  });

  it('a try that has worked in silence is answered at once', async () => {
    const { wish, say, answer } = setUp();
    const said = say('好', async () => OK);
    await answer(SILENT);
    expect([await said, wish.isUnanswered()]).toEqual([OK, false]);
  });
});
