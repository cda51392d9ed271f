import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { Engagement } from '@/services/core/engagement';
import { Overlays } from '@/services/core/overlays';
import { PushService } from '@/services/push/push.service';
import { silence } from '../../../testing/app-test-bed';
import {
  ASK,
  CANCEL,
  NONE_OPEN,
  OK,
  OPEN,
  PUBLISH,
  QUESTION,
  REFUSED,
  pass,
  setUpDispatch,
} from '../../../testing/dispatch-test-bed';
import { LastSteps } from '../last-steps';
import type { DispatchFollower } from './dispatch-follower';
import { DISPATCH_MANNERS } from './dispatch-manner';

const { sheet, workspace, goods, purchase } = DISPATCH_MANNERS;

describe('a search that nobody takes', () => {
  it.each([
    ['a picture per question', sheet, {}, 610, PUBLISH, []],
    ['per minute', sheet, { batch: '1' }, 600, CANCEL, ['toast 9分钟内持续派单中,请留意', 'toast 派单取消']],
    ['no picture, in the workspace', workspace, { imgUrl: '' }, 600, CANCEL, ['toast 9分钟内持续派单中,请留意']],
    ['a goods', goods, {}, 600, CANCEL, ['toast 9分钟内持续派单中,请留意']],
  ] as const)('ends on time: %s', async (_, manner, question, seconds, ending, seen) => {
    const app = setUpDispatch();
    await app.ask(manner, question);
    await pass(seconds - 1);
    expect([app.waiting(), app.state.isUserBusying()]).toEqual([[], true]);
    await pass(1);
    expect(await app.reply(ending, OK)).toMatchObject({ id: '7' });
    expect([app.seen, app.state.isUserBusying()]).toEqual([seen, false]);
    expect(app.router.url).toBe(ending === PUBLISH ? '/chat?questionId=7' : '/');
  });

  it.each([
    [480, 130],
    [700, 0],
  ])('on a phone that has slept for %i s is published %i s later', async (slept, left) => {
    const app = setUpDispatch();
    await app.ask();
    vi.setSystemTime(Date.now() + slept * 1000);
    await pass(1);
    expect(app.follower.phases.seconds()).toBe(Math.max(0, left - 1));
    await pass(left);
    expect(await app.reply(PUBLISH, OK)).toMatchObject({ id: '7' });
  });

  it.each([
    ['/tutor?roomId=C1', true],
    ['/balance/deposit', false],
  ])('is published without taking the user away from %s', async (url, staysBusy) => {
    const app = setUpDispatch();
    await app.ask();
    await pass(60);
    void app.router.navigateByUrl(url);
    TestBed.inject(Engagement).begin(() => true);
    await pass(1);
    app.follower.phases.assignment.set('publishNow');
    app.follower.phases.appointPost();
    app.follower.phases.appointPost();
    await app.reply(PUBLISH, OK);
    expect([app.router.url, app.outcomes, app.state.isUserBusying()]).toEqual([url, ['published'], staysBusy]);
  });

  it.each([
    ['a cancel in the chat', ({ follower }: ReturnType<typeof setUpDispatch>) => follower.noteCancelled('7')],
    ['a logout', ({ globalData }: ReturnType<typeof setUpDispatch>) => globalData.updateUserProfile({ userId: null })],
  ])('stops at %s', async (_, stop) => {
    const app = setUpDispatch();
    await app.ask();
    app.follower.noteCancelled('8');
    expect(app.follower.phases.phase()).toBe('dialog');
    stop(app);
    TestBed.tick();
    await pass(610);
    expect([app.follower.questionId(), app.waiting()]).toEqual([undefined, []]);
  });
});

it.each([
  ['101', PUBLISH, (follower: DispatchFollower) => follower.phases.appointPost()],
  [null, CANCEL, (follower: DispatchFollower) => follower.cancelQuestion()],
])('leaves the label %s for her list after %s', async (labelCode, ending, end) => {
  const app = setUpDispatch();
  await app.ask();
  await pass(60);
  app.follower.phases.assignment.set('publishNow');
  void end(app.follower);
  await app.reply(ending, OK);
  expect(TestBed.inject(LastSteps).take('asker')).toBe(labelCode);
});

describe('pushes', () => {
  it.each([0, 65, 300])('end the search when its question is taken after %i s, and only then', async (seconds) => {
    const app = setUpDispatch();
    await app.ask();
    app.globalData.addEventListener('EVNET_SOLVE', () => undefined);
    await pass(seconds);
    await app.solve('3', '8');
    expect(app.outcomes).toEqual([]);
    await app.solve('3');
    await pass(610);
    expect([app.outcomes, app.waiting(), app.state.isUserBusying()]).toEqual([['taken'], [], true]);
  });

  it.each([
    [sheet, '7', '通知Zefo上线中'],
    [sheet, '8', '派单中'],
    [workspace, '7', '派单中'],
    [purchase, '8', '努力派单中'],
  ])('that overtake the answer to the ask count for that question: %#', async (manner, tid, headline) => {
    const app = setUpDispatch();
    void app.askPost(QUESTION, manner);
    await app.reply(OPEN, NONE_OPEN);
    await app.solve('4', tid);
    await app.reply(ASK, { code: 200, data: 7 });
    expect([app.follower.headline(), app.seen]).toEqual([headline, []]);
  });

  it.each([
    [{ state: '1' }, /^\/tutor\?roomId=A7&.*initiator=0/, 'idle', true],
    [{ state: '1', timing: { isReaderIn: true } }, /^\/$/, 'idle', false],
    [{ state: '0' }, /^\/$/, 'background', true],
    [{ state: '-1' }, /^\/$/, 'idle', false],
    [{ state: '-2' }, /^\/$/, 'idle', false],
  ])('that a dead line has lost are made up for once it opens: %j', async (question, url, phase, isBusy) => {
    const app = setUpDispatch();
    await app.ask();
    await pass(80);
    TestBed.inject(PushService).noteLineOpened();
    await app.reply('/velko/questions/7', { code: 200, data: { kinds: '0', ...question } });
    expect([app.router.url, app.follower.phases.phase(), app.state.isUserBusying()]).toEqual([
      expect.stringMatching(url),
      phase,
      isBusy,
    ]);
  });

  it('that are lost still lead into the room once a cancel is refused', async () => {
    const app = setUpDispatch();
    await app.ask();
    void app.follower.cancelQuestion();
    await app.reply(CANCEL, REFUSED);
    await app.reply('/velko/questions/7', { code: 200, data: { state: '1', kinds: '0' } });
    expect(app.router.url).toMatch(/^\/tutor\?roomId=A7&.*initiator=0/);
  });
});

it.each([
  ['at once', 0],
  ['after a minute without a line', 60_000],
])('a search whose end is heard %s leads into the room without a free moment', async (_, age) => {
  const app = setUpDispatch();
  await app.ask();
  await pass(0);
  const reports = () => app.network.match(({ url }) => url.endsWith('/updateState')).map(({ request }) => request.body);
  expect(reports()).toEqual([{ state: '2' }]);
  void app.receive({ type: 'solve', code: '3', tid: '7', uid: 'me' }, age);
  await pass(0);
  if (age) await app.reply('/velko/questions/7', { code: 200, data: { state: '1', kinds: '0' } });
  await pass(1);
  expect([app.router.url, reports()]).toEqual([expect.stringMatching(/^\/tutor\?roomId=A7&/), []]);
});

it('a call that ends during a search leaves the user busy', async () => {
  const app = setUpDispatch();
  await app.ask();
  app.screens.close(app.screens.open('outgoing', 'friend'));
  expect(app.state.isUserBusying()).toBe(true);
  await app.solve('2');
  expect(app.state.isUserBusying()).toBe(false);
});

describe('after a reload, a search', () => {
  const RUNNING = { code: 200, data: { state: '0', kinds: '0' } };

  /** Builds the app anew over what the first one has stored. */
  async function reload(first: ReturnType<typeof setUpDispatch>) {
    TestBed.tick();
    const [stored, now] = [Object.entries<string>(localStorage), Date.now()];
    first.follower.phases.stop();
    TestBed.resetTestingModule();
    return setUpDispatch(stored, now);
  }

  it.each([
    [20, 'dialog', 40, PUBLISH],
    [65, 'assignment', 5, PUBLISH],
    [200, 'background', 410, CANCEL],
  ] as const)('of %i s goes on where it was, to the end that was chosen', async (age, phase, left, ending) => {
    const before = setUpDispatch();
    await before.ask();
    if (ending === CANCEL) before.follower.phases.assignment.set('cancelLater');
    await pass(age);
    const app = await reload(before);
    await app.reply('/velko/questions/7', RUNNING);
    expect([app.follower.phases.phase(), app.state.isUserBusying()]).toEqual([phase, true]);
    expect(Math.abs(app.follower.phases.seconds() - left)).toBeLessThanOrEqual(1);
    await pass(611 - age);
    expect(await app.reply(ending, OK)).toMatchObject({ id: '7' });
  });

  it('that has timed out meanwhile is forgotten', async () => {
    const before = setUpDispatch();
    await before.ask();
    const app = await reload(before);
    expect(app.state.isUserBusying()).toBe(true);
    await app.reply('/velko/questions/7', { code: 200, data: { state: '-1', kinds: '0' } });
    await app.follower.resumed;
    expect([app.follower.questionId(), app.follower.phases.phase(), app.seen]).toEqual([undefined, 'idle', []]);
    expect(app.state.isUserBusying()).toBe(false);
    await app.ask();
  });
});

describe('with a second device', () => {
  it('a search that the other one began must give way first', async () => {
    const app = setUpDispatch();
    void app.askPost(QUESTION, sheet);
    await app.reply(OPEN, {
      code: 200,
      rows: [
        { id: 6, state: '0', kinds: '1' },
        { id: 5, state: '0', kinds: '0' },
      ],
      total: 2,
    });
    expect(await app.reply(CANCEL, OK)).toEqual({ id: '5' });
    expect(app.confirm).toHaveBeenCalledOnce();
    await pass(1.5);
    await app.reply(ASK, { code: 200, data: '7' });
    expect(app.follower.questionId()).toBe('7');
  });

  it('a search ends on both when the other one cancels it', async () => {
    const app = setUpDispatch();
    await app.ask();
    await app.solve('2', '8');
    expect(app.outcomes).toEqual([]);
    await app.solve('2');
    expect([app.outcomes, app.follower.phases.phase(), app.state.isUserBusying()]).toEqual([
      ['cancelled'],
      'idle',
      false,
    ]);
  });

  it('a search that ends while its user is asked about it takes away nothing but that alert', async () => {
    const app = setUpDispatch();
    await app.ask();
    app.confirm.mockImplementation((...[, , , , withdrawal]) => {
      return new Promise((answer) => withdrawal?.addEventListener('abort', () => answer(false)));
    });
    const asked = app.askPost(QUESTION, sheet);
    await pass(0);
    await app.solve('2');
    expect(TestBed.inject(Overlays).dismissAll).not.toHaveBeenCalled();
    expect([await asked, app.outcomes]).toEqual([undefined, ['cancelled']]);
  });
});

describe('asking again', () => {
  it('is possible after an alert that could not open', async () => {
    const app = setUpDispatch();
    await app.ask();
    app.confirm.mockRejectedValueOnce(new Error('Failed to fetch dynamically imported module'));
    await expect(app.askPost(QUESTION, sheet)).rejects.toThrow();
    void app.askPost(QUESTION, sheet);
    expect(await app.reply(CANCEL, OK)).toEqual({ id: '7' });
  });

  it.each([
    [0.1, 1.5],
    [4, 4],
  ])('with the cancel answered after %d s leaves after %d s, once', async (answerTime, leavingTime) => {
    const app = setUpDispatch();
    await app.ask();
    void app.askPost(QUESTION, sheet);
    void app.askPost(QUESTION, sheet);
    await pass(0);
    const cancel = app.requestTo(CANCEL);
    setTimeout(() => cancel.flush(OK), answerTime * 1000);
    await pass(leavingTime - 0.01);
    expect(app.waiting()).toEqual([]);
    await pass(0.01);
    await app.reply(ASK, { code: 200, data: '8' });
    expect([app.follower.questionId(), app.outcomes]).toEqual(['8', ['replaced']]);
  });

  it.each([
    ['the user says no', sheet, []],
    ['a goods is being called', goods, ['toast 正在呼叫中,请稍稍...']],
  ])('changes nothing when %s', async (_, manner, seen) => {
    const app = setUpDispatch();
    await app.ask(manner);
    app.confirm.mockResolvedValue(false);
    expect(await app.askPost(QUESTION, manner)).toBeUndefined();
    expect([app.follower.phases.phase(), app.waiting(), app.seen]).toEqual(['dialog', [], seen]);
  });

  it.each([
    ['still searching', { code: 200, data: { state: '0', kinds: '0' } }, CANCEL],
    ['out of reach', silence('超时'), CANCEL],
    ['timed out', { code: 200, data: { state: '-1', kinds: '0' } }, ASK],
  ])('after a refused cancel goes by the question, which is %s', async (_, loaded, next) => {
    const app = setUpDispatch();
    await app.ask();
    void app.askPost(QUESTION, sheet);
    await app.reply(CANCEL, REFUSED);
    await app.reply('/velko/questions/7', loaded);
    await pass(2);
    expect([app.waiting(), app.seen]).toEqual([[], ['toast 不行']]);

    void app.askPost(QUESTION, sheet);
    await (next === CANCEL ? app.reply('/velko/questions/7', loaded) : app.reply(OPEN, NONE_OPEN));
    await pass(0);
    expect(app.waiting()).toEqual([expect.stringContaining(next)]);
  });
});
