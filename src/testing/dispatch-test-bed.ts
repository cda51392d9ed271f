import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { vi } from 'vitest';
import type { Data } from '@/records/api-response';
import type { NewQuestion } from '@/records/question';
import { Overlays } from '@/services/core/overlays';
import { DispatchFollower } from '@/shared/asking/dispatch-follower';
import { DISPATCH_MANNERS, type DispatchManner } from '@/shared/asking/dispatch-manner';
import { Wish } from '@/shared/wish';
import { setUpPush } from './push-test-bed';

export const QUESTION: NewQuestion = {
  kinds: '0',
  title: '请求答疑',
  labelCode: '101',
  imgUrl: 'http://pic',
  batch: '0',
};
export const [ASK, CANCEL, PUBLISH] = [
  '/velko/questions/ask',
  '/velko/questions/cancel',
  '/velko/questionsQueue/joinQueue',
];
export const OPEN = '/velko/questions/asker';
export const NONE_OPEN = { code: 200, rows: [], total: 0 };
export const [OK, REFUSED] = [{ code: 200 } as const, { code: 500, msg: '不行' }];

export const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

/** The real follower of searches for the user "me", on a clock that the test moves. */
export function setUpDispatch(stored: [key: string, value: string][] = [], now = Date.now()) {
  const app = setUpPush();
  stored.forEach(([key, value]) => localStorage.setItem(key, value));
  vi.useRealTimers();
  vi.useFakeTimers({ now });
  app.globalData.removeEventListener('EVNET_SOLVE');
  vi.spyOn(app.state, 'updateState').mockReturnValue(of(OK));
  const follower = TestBed.inject(DispatchFollower);
  const outcomes: string[] = [];
  follower.ended.subscribe(({ outcome }) => outcomes.push(outcome));
  const reply = async (path: string, answer: object) => {
    await pass(0);
    const request = app.requestTo(path);
    request.flush(answer);
    await pass(0.001);
    return request.request.body;
  };
  const wish = new Wish<Data<string>>();
  const askPost = (question: NewQuestion, manner: DispatchManner) => follower.askPost(question, manner, wish);
  return {
    ...app,
    follower,
    askPost,
    outcomes,
    reply,
    confirm: vi.mocked(TestBed.inject(Overlays).confirm).mockResolvedValue(true),
    solve: async (code: string, tid = '7') => {
      void app.receive({ type: 'solve', code, tid, uid: 'me' });
      await pass(0.001);
    },
    ask: async (manner: DispatchManner = DISPATCH_MANNERS.sheet, question: Partial<NewQuestion> = {}) => {
      void askPost({ ...QUESTION, ...question }, manner);
      await reply(OPEN, NONE_OPEN);
      await reply(ASK, { code: 200, data: '7' });
    },
    /** The requests about questions that wait for an answer. */
    waiting: () => app.network.match(({ url }) => url.includes('/questions')).map(({ request }) => request.url),
  };
}
