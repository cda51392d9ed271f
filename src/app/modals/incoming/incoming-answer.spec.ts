import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { LOST_GRAB_TEXT, OWN_GRAB_TEXT } from '@/records/push-messages';
import { LiveRooms } from '@/services/push/live-rooms';
import type { Incoming } from '@/services/push/ring-rules';
import { offer, setUpPush, signal } from '../../../testing/push-test-bed';
import { IncomingAnswer } from './incoming-answer';
import { silence } from '../../../testing/app-test-bed';

const CALL = signal('call', 'friend');
const RINGS = ['ring', 'modal'];
const RELAY = '/system/oss/sendPtpMessage';

/** The user has just tapped the button. */
function take(message: Incoming, permission = 200) {
  const app = setUpPush();
  vi.spyOn(app.native, 'requestPermissions').mockReturnValue(of({ code: permission }));
  const screen =
    message.type === 'solve' ? app.screens.open('offer', message.tid) : app.screens.open('incoming', 'friend');
  const done = TestBed.inject(IncomingAnswer).take(screen, message);
  expect(app.seen.splice(0)).toEqual(['ring', 'silence']);
  return { ...app, done, next: (path: string) => vi.waitFor(() => app.requestTo(path), { timeout: 4000 }) };
}

describe('taking an offer', () => {
  it('keeps the user busy all the way into the room', async () => {
    const { next, done, router, network } = take({ ...offer('7'), channelCode: 'SB17' });
    (await next('/velko/questions/grab')).flush({ code: 200 });
    await done;
    expect(router.url).toContain('/seebuy?roomId=7&type=buy&key=17&initiator=1');
    expect(network.match(() => true).map(({ request }) => request.body)).toEqual([{ state: '2' }]);
  });

  it.each([false, true])('says once that it was lost (push first: %s), and frees the user', async (isPushFirst) => {
    const { next, done, receive, seen, state, router } = take(offer('7'));
    const grab = await next('/velko/questions/grab');
    expect(state.isUserBusying()).toBe(true);
    const lost = { ...offer('7'), code: '3' };
    if (isPushFirst) await receive(lost);
    grab.flush({ code: 500, msg: LOST_GRAB_TEXT });
    await done;
    await receive(lost);
    expect([seen, state.isUserBusying(), router.url]).toEqual([[`toast ${LOST_GRAB_TEXT}`], false, '/']);
  });

  const own = { state: '1', answererId: 'me' };
  const ROOM = '/tutor?roomId=A7&';
  const lost = { ...offer('7'), code: '3' };

  it.each<[string, object | undefined, string, string[], object?]>([
    ['is his', own, ROOM, []],
    ['is his, and he has heard otherwise', own, ROOM, [`toast ${LOST_GRAB_TEXT}`], lost],
    ['is his, and he has come in by a push', own, ROOM, [], { ...offer('7'), code: '6' }],
    ['is his on another device', { ...own, timing: { isReaderIn: true } }, '/', [`toast ${OWN_GRAB_TEXT}`]],
    ['is his, but over', { ...own, state: '2' }, '/', ['toast 订单取消']],
    ['is another’s', { state: '1', answererId: 'other' }, '/', [`toast ${LOST_GRAB_TEXT}`]],
    ['is no more to be read', undefined, '/', [`toast ${LOST_GRAB_TEXT}`]],
    ['still waits, and is offered again', { state: '0' }, '/', [...RINGS], offer('7')],
  ])('learns after a long silence that the question %s', async (_, record, url, told, push) => {
    const { next, done, receive, seen, router, state } = take(offer('7'));
    (await next('/velko/questions/grab')).flush(silence());
    (await next('/velko/questions/7')).flush(silence());
    const isOffer = push && 'code' in push && push.code === '1';
    if (push && !isOffer) await receive(push);
    (await next('/velko/questions/7')).flush(record ? { code: 200, data: record } : { code: 500, msg: '无权' });
    await done;
    expect(state.isUserBusying()).toBe(url !== '/');
    if (isOffer) await receive(push);
    expect([router.url.slice(0, url.length), seen]).toEqual([url, ['toast 访问超时', ...told]]);
  });

  it('refuses it when camera or microphone are refused', async () => {
    const { done, requestTo, globalData, state } = take(offer('7'), -1);
    await done;
    expect(requestTo('/velko/questions/reject').request.body).toEqual({ id: '7' });
    expect([globalData.isOrderRejected('7'), state.isUserBusying()]).toEqual([true, false]);
  });
});

describe('taking a call', () => {
  it.each([
    [{}, { kinds: 'common' }],
    [{ labelCode: '1,2' }, { kinds: 'help', taskId: '1,2' }],
    [{ labelCode: '1', kinds: 'common' }, { kinds: 'common' }],
  ] as const)('%o logs it as %o and names the log to the caller', async (details, log) => {
    const { next, done, router } = take({ ...CALL, ...details });
    const create = await next('/velko/callLog/create');
    expect(create.request.body).toMatchObject({ fromUserId: 'friend', toUserId: 'me', ...log });
    create.flush({ code: 200, data: 4 });
    const accept = await next(RELAY);
    expect(JSON.parse(accept.request.body.data)).toMatchObject({ ...signal('accept', 'me'), callId: '4' });
    accept.flush({ code: 200 });
    await done;
    expect(router.url).toContain('/tutor?roomId=C4&type=call&key=4&initiator=1');
  });

  it('over a silent line goes on until the server has answered, as one acceptance', async () => {
    const { next, done, router, seen } = take(CALL);
    for (const path of ['/velko/callLog/create', RELAY]) {
      const lost = await next(path);
      lost.flush(silence());
      const again = await next(path);
      expect(again.request.body).toEqual({ ...lost.request.body, requestId: expect.any(String) });
      again.flush({ code: 200, data: '4' });
    }
    await done;
    expect([router.url, seen]).toEqual([expect.stringContaining('/tutor?roomId=C4&'), []]);
  });

  it.each([
    ['before it is logged', CALL, '/velko/callLog/create', 'alert 提示', []],
    ['before the caller is known to have heard', { ...CALL, goodsId: '5' }, RELAY, 'alert 错误', ['accept', 'hangup']],
  ])('is given up over a line that falls silent %s, once the caller has', async (_, call, path, told, sent) => {
    const { next, done, relayed, router, seen, state } = take(call);
    vi.useFakeTimers();
    (await next(path)).flush(silence());
    await vi.advanceTimersByTimeAsync(60_000);
    expect([router.url, seen, state.isUserBusying()]).toEqual(['/', [told], false]);
    expect([...new Set(relayed().map(({ code }) => code))]).toEqual(sent);
    await done;
  });

  it.each([
    ['friend', 'Bfriend', 1],
    ['friend', 'C9', 0],
    ['stranger', 'Bfriend', 0],
  ])('keeps a late hang-up by %s for the room %s: %i', async (userId, roomId, times) => {
    const { next, done, receive } = take({ ...CALL, goodsId: '5' });
    (await next(RELAY)).flush({ code: 200 });
    await done;
    await receive(signal('hangup', userId));
    const endRoom = vi.fn();
    TestBed.inject(LiveRooms).hangUpIn(roomId).subscribe(endRoom);
    expect(endRoom).toHaveBeenCalledTimes(times);
  });

  it.each([
    [200, '/seebuy?roomId=Bfriend&type=buy&key=5&initiator=1', [], true],
    [0, '/', ['alert 错误'], false],
  ])('for a purchase needs no log; the relay answers %s', async (code, url, expected, isBusy) => {
    const { next, done, router, seen, state } = take({ ...CALL, goodsId: '5' });
    (await next(RELAY)).flush({ code });
    await done;
    expect([router.url.split('&modelType')[0], seen, state.isUserBusying()]).toEqual([url, expected, isBusy]);
  });

  it.each([
    ['the log is refused', false, 500, ['alert 提示']],
    ['the caller hangs up just then', true, 200, ['CALL', 'toast 对方挂断']],
    ['the log is refused because the caller hung up', true, 500, ['CALL', 'toast 对方挂断']],
  ])('sends nothing and enters no room when %s', async (_, hangsUp, code, expected) => {
    const { next, done, receive, relayed, router, seen, state } = take(CALL);
    const create = await next('/velko/callLog/create');
    if (hangsUp) await receive(signal('hangup', 'friend'));
    create.flush({ code, data: '4' });
    await done;
    expect([relayed(), router.url, seen, state.isUserBusying()]).toEqual([[], '/', expected, false]);
  });
});
