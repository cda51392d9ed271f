import type { SpyLocation } from '@angular/common/testing';
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { offer, setUpPush, signal } from '../../../testing/push-test-bed';
import { LOST_GRAB_TEXT, OWN_GRAB_TEXT } from '@/records/push-messages';
import { Utils } from '@/services/utils/utils';
import { Covers } from '@/services/core/covers';
import { Engagement } from '@/services/core/engagement';
import { Overlays } from '@/services/core/overlays';
import { NetService } from '@/services/net/net.service';
import { messageListMerge } from './packets';

const solve = (code: string, tid: string | number, more = {}) => ({ ...offer(''), code, tid, ...more });
const mine = (more = {}) => solve('3', 905, { uid: 'me', ...more });
const RINGS = ['ring', 'modal'];
const CHAT_NEWS = 'news 您收到一条新消息';

describe('with the offer of question 7 on screen', () => {
  it.each([
    ['its cancellation', solve('2', 7), ['silence', 'toast 订单取消']],
    ['another teacher’s grab', solve('3', '7'), ['silence', `toast ${LOST_GRAB_TEXT}`]],
    ['a grab on the user’s other device', solve('3', '7', { answererId: 'me' }), ['silence', `toast ${OWN_GRAB_TEXT}`]],
    ['a late cancellation', solve('3', '7', { state: '-2' }), ['silence', 'toast 用户答疑取消']],
    ['another question’s cancellation', solve('2', '77'), []],
    ['another question’s grab', solve('3', '77'), []],
    ['another offer', offer('8'), []],
    ['a call', signal('call', 'friend'), []],
    ['a hang-up', signal('hangup', '7'), []],
    ['an unknown code', solve('-1', '7'), []],
  ])('%s', async (_, message, expected) => {
    const { receive, seen, state, screens } = setUpPush();
    await receive(offer('7'));
    await receive(message);
    expect(seen).toEqual([...RINGS, ...expected]);
    const staysOpen = !expected.length;
    expect([!!screens.find('offer', '7'), state.isUserBusying()]).toEqual([staysOpen, staysOpen]);
  });
});

describe('in a lesson', () => {
  it.each([
    ['/tutor?roomId=A7', solve('2', '7'), ['SOLVE_CANCEL']],
    ['/seebuy?roomId=7', solve('3', '7'), ['SOLVE_CANCEL']],
    ['/tutor?roomId=A77', solve('2', '7'), []],
    ['/tutor?roomId=C7', solve('3', '7'), []],
    ['/tutor?roomId=A7', offer('8'), ['silence']],
    ['/tutor?roomId=A7', signal('hangup', 'friend'), []],
  ])('at %s, %o', async (url, message, expected) => {
    const { receive, seen, state, router } = setUpPush();
    await router.navigateByUrl(url);
    await receive(message);
    expect([seen, router.url, state.isUserBusying()]).toEqual([expected, url, true]);
  });
});

describe('offers', () => {
  it.each([
    [30_000, RINGS],
    [30_001, ['silence']],
  ])('%s ms old', async (age, expected) => {
    const { receive, seen } = setUpPush();
    await receive({ ...offer('7'), time: 1 }, age);
    expect(seen).toEqual(expected);
  });

  it('stop ringing and free the user when their page is closed before it is up', async () => {
    const { receive, seen, modal, state } = setUpPush();
    modal.mockResolvedValue(undefined);
    await receive(offer('7'));
    await vi.waitFor(() => expect([seen, state.isUserBusying()]).toEqual([['ring', 'silence'], false]));
  });

  it('are not hidden by a call that has named their question, nor hide such a call', async () => {
    const { receive, seen, screens } = setUpPush();
    const call = { ...signal('call', 'stranger'), questionId: '7' };
    for (const message of [call, offer('7'), call]) {
      await receive(message);
      screens.closeAll();
    }
    expect(seen.filter((step) => step === 'modal')).toHaveLength(3);
  });

  it('ring again for a question that was taken back, and has rested during its asker’s lesson', async () => {
    const { receive, seen } = setUpPush();
    for (const message of [offer('7'), solve('2', '7'), offer('7')]) await receive(message);
    expect(seen).toEqual([...RINGS, 'silence', 'toast 订单取消', ...RINGS]);
  });

  it('ring once for a question and never for a refused one, until the user changes', async () => {
    const { receive, seen, screens, globalData, dispatcher } = setUpPush();
    await receive(offer('7'));
    screens.closeAll();
    globalData.rejectOrder('8');
    for (const tid of ['7', '8']) await receive(offer(tid));
    expect(seen.splice(0).filter((step) => step !== 'silence')).toEqual(RINGS);

    for (const tid of ['7', '8']) {
      dispatcher.forgetUser();
      await receive(offer(tid));
    }
    expect(seen).toEqual([...RINGS, 'silence', ...RINGS]);
  });
});

describe('the asker', () => {
  it.each([
    [{}, '/tutor?roomId=A905&type=answer&key=905&initiator=0'],
    [{ channelCode: 'SB17' }, '/seebuy?roomId=905&type=buy&key=17&initiator=0'],
  ])('enters the room of a taken question %o', async (more, url) => {
    const { receive, seen, router, state } = setUpPush();
    await receive(mine(more));
    expect(router.url).toContain(url);
    expect([seen, state.isUserBusying()]).toEqual([['SOLVE'], true]);
  });

  it.each([
    ['1', '/tutor', true],
    ['2', '/', false],
  ])('hears late of a taken question that is now in state %s', async (questionState, path, isBusy) => {
    const { receive, requestTo, router, state } = setUpPush();
    const handled = receive(mine(), 30_001);
    expect(state.isUserBusying()).toBe(true);
    requestTo('/velko/questions/905').flush({ code: 200, data: { state: questionState } });
    await handled;
    expect([router.url.split('?')[0], state.isUserBusying()]).toEqual([path, isBusy]);
  });

  it('enters once, though it hears twice while on the way', async () => {
    const { receive } = setUpPush();
    const enter = vi.spyOn(TestBed.inject(Utils), 'joinTutor');
    await Promise.all([receive(mine()), receive(mine())]);
    expect(enter).toHaveBeenCalledOnce();
  });

  it('stays as it is in a room of which it hears again', async () => {
    const { receive, router } = setUpPush();
    const reloaded = '/seebuy?roomId=905&type=buy&key=17&initiator=0&backUrl=%2Fchat';
    await router.navigateByUrl(reloaded);
    await receive(mine({ channelCode: 'SB17' }));
    expect(router.url).toBe(reloaded);
  });

  it('is not led astray by a chat notice on the way into the room', async () => {
    const { receive, router } = setUpPush();
    await Promise.all([receive(mine()), Promise.resolve().then(() => receive({ type: 'chat', questionId: 7 }))]);
    expect(router.url).toContain('/tutor?roomId=A905');
  });

  it('is free again when the room fails to load, and called in once more, but not after she has left it', async () => {
    const { receive, router, state } = setUpPush();
    const routes = router.config;
    router.resetConfig([{ path: 'tutor', loadComponent: () => Promise.reject(new Error('offline')) }]);
    await expect(receive(mine())).rejects.toThrow('offline');
    expect(state.isUserBusying()).toBe(false);

    router.resetConfig(routes);
    await receive(mine());
    expect(router.url).toContain('/tutor?roomId=A905');
    expect(state.isUserBusying()).toBe(true);
    await router.navigateByUrl('/phone/home');
    await receive(mine());
    expect([router.url, state.isUserBusying()]).toEqual(['/phone/home', false]);
  });

  it('is called out of no other room, but afterwards, and not back into one that she left before a reload', async () => {
    const first = setUpPush();
    await first.router.navigateByUrl('/tutor?roomId=C4');
    await first.receive(mine());
    expect(first.router.url).toBe('/tutor?roomId=C4');
    await first.router.navigateByUrl('/phone/home');
    await vi.waitFor(() => expect(first.router.url).toContain('/tutor?roomId=A905'));
    await first.router.navigateByUrl('/phone/home');

    const kept = { ...localStorage };
    TestBed.resetTestingModule();
    const second = setUpPush();
    Object.assign(localStorage, kept);
    await second.receive(mine());
    expect(second.router.url).toBe('/');
  });

  it('is told that nobody is there, unless a screen follows the dispatch', async () => {
    const { receive, seen, globalData } = setUpPush();
    for (const code of ['4', '5']) await receive(solve(code, '7'));
    globalData.removeEventListener('EVNET_SOLVE');
    for (const code of ['4', '5']) await receive(solve(code, '7'));
    expect(seen).toEqual(['SOLVE', 'SOLVE', 'alert 无人候单']);
  });
});

it('an answerer who is expected in the room comes in, and his offer goes', async () => {
  const { receive, router, screens, state } = setUpPush();
  await receive(offer('7'));
  await receive(solve('6', '7', { answererId: 'me' }));
  expect(router.url).toContain('/tutor?roomId=A7&type=answer&key=7&initiator=1');
  expect([screens.find('offer', '7'), state.isUserBusying()]).toEqual([undefined, true]);
});

describe('while calling "friend"', () => {
  it.each([
    [signal('reject', 'friend'), ['CALL', 'toast 对方拒绝'], '/', false],
    [signal('busying', 'friend'), ['CALL', 'toast 对方正忙'], '/', false],
    [{ ...signal('accept', 'friend'), callId: 4 }, ['CALL'], '/tutor?roomId=C4&type=call&key=4&initiator=0', true],
    [{ ...signal('accept', 'friend'), goodsId: 5 }, ['CALL'], '/seebuy?roomId=Bme&type=buy&key=5&initiator=0', true],
    [{ ...signal('accept', 'stranger'), callId: 4 }, [], '/', true],
    [signal('reject', 'stranger'), [], '/', true],
    [signal('hangup', 'friend'), [], '/', true],
  ])('%o', async (message, expected, url, isBusy) => {
    const { receive, seen, screens, router, state } = setUpPush();
    const screen = screens.open('outgoing', 'friend');
    await receive(message);
    expect([seen, router.url.split('&modelType')[0], state.isUserBusying()]).toEqual([expected, url, isBusy]);
    expect(screens.isOpen(screen)).toBe(!expected.length);
  });

  it('a third caller hears "busying" and raises no event', async () => {
    const { receive, seen, screens, relayed } = setUpPush();
    screens.open('outgoing', 'friend');
    await receive({ ...signal('call', 'third'), callId: '9', labelCode: '1,2' });
    expect(relayed()).toMatchObject([{ to: 'third', ...signal('busying', 'me'), callId: '9', labelCode: '1,2' }]);
    expect(seen).toEqual(['silence']);
  });
});

it('a call that the server repeats goes on ringing, and its caller hears nothing', async () => {
  const { receive, seen, relayed } = setUpPush();
  for (const message of [signal('call', 'friend'), signal('call', 'friend')]) await receive(message);
  expect([seen, relayed()]).toEqual([RINGS, []]);
});

/** What a user may be at when a message comes. Each answers the way to end it. */
const PURSUITS: Record<string, () => () => void> = {
  'a screen that engages its user': () => TestBed.inject(Engagement).begin(() => true),
  'a sheet': () => {
    const element = document.createElement('div');
    TestBed.inject(Covers).add({ element, close: () => undefined, address: '/phone/home' });
    return () => TestBed.inject(Covers).remove(element);
  },
  'a modal on its way': () => {
    const { arriving } = TestBed.inject(Covers);
    arriving.set('preview', new AbortController());
    return () => arriving.delete('preview');
  },
  'a text': () => {
    const field = document.body.appendChild(Object.assign(document.createElement('input'), { value: '第二' }));
    field.focus();
    return () => field.remove();
  },
  'a film': () => {
    const film = document.body.appendChild(document.createElement('video'));
    vi.spyOn(film, 'paused', 'get').mockReturnValue(false);
    return () => film.remove();
  },
};

describe('a message', () => {
  const chat = { type: 'chat', questionId: 7 };

  it.each(Object.entries(PURSUITS))('tears nobody away from %s', async (_, begin) => {
    const { receive, seen, news, router } = setUpPush();
    await router.navigateByUrl('/phone/home');
    const end = begin();
    await receive(chat);
    expect([router.url, seen]).toEqual(['/phone/home', ['CHAT', CHAT_NEWS]]);
    await news[0]();
    expect(router.url).toContain('/chat?type=chat&questionId=7');

    end();
    await router.navigateByUrl('/phone/home');
    await receive(chat);
    expect([router.url.split('?')[0], seen.slice(2)]).toEqual(['/chat', ['CHAT']]);
  });

  it.each([
    [true, '/chat'],
    [false, '/phone/home'],
  ])('asks before it leads away from a recording: %s', async (isSure, path) => {
    const { receive, news, router } = setUpPush();
    const confirm = vi.spyOn(TestBed.inject(Overlays), 'confirm').mockResolvedValue(isSure);
    await router.navigateByUrl('/phone/home');
    onTestFinished(TestBed.inject(Engagement).begin(() => '讲解未保存，确认退出吗?'));
    await receive(chat);
    await news[0]();
    expect(confirm.mock.calls).toEqual([['警示', '讲解未保存，确认退出吗?']]);
    expect(router.url.split('?')[0]).toBe(path);
  });
});

describe('other pushes', () => {
  const chat = { type: 'chat', questionId: 7 };
  const aftercare = { type: 'aftercare' };

  it.each([
    ['/phone/home', chat, '/chat', ['CHAT']],
    ['/tea-profile?name=tutor', chat, '/chat', ['CHAT']],
    ['/tutor', chat, '/tutor', ['CHAT', CHAT_NEWS]],
    ['/seebuy', chat, '/seebuy', ['CHAT', CHAT_NEWS]],
    ['/phone/home', { ...chat, byGuest: '1' }, '/phone/home', ['CHAT', CHAT_NEWS]],
    ['/phone/home', aftercare, '/chats', []],
    ['/tutor', aftercare, '/tutor', []],
    ['/', { type: 'urge', title: '快来' }, '/', ['URGE', 'toast 快来']],
    ['/phone/home', { type: 'urge', title: '已接单', questionId: 7 }, '/phone/home', ['URGE', 'news 已接单']],
    ['/', { type: 'peek', kinds: 'response', url: 'a.jpg' }, '/', ['modal']],
    ['/', { type: 'peek', kinds: 'request', url: 'a.jpg' }, '/', []],
    ['/', { type: 'voipBinding', clientId: 'c' }, '/', ['VOIP_BINDING']],
    ['/', { type: '__defineGetter__' }, '/', []],
    ['/', ['chat'], '/', []],
  ])('at %s, %o', async (url, message, path, expected) => {
    const { receive, seen, router } = setUpPush();
    await router.navigateByUrl(url);
    await receive(message);
    expect([router.url.split('?')[0], seen]).toEqual([path, expected]);
  });

  it.each([undefined, 7])('have the lists read again for an urge about question %s', async (questionId) => {
    const { receive, globalData } = setUpPush();
    await receive({ type: 'urge', title: '好了', questionId });
    expect(globalData.changes()).toBeGreaterThan(0);
  });

  it('leave a busy user where they are for aftercare, and tell it to one who is at something else', async () => {
    const { receive, router, seen, state } = setUpPush();
    const letGo = state.holdBusying();
    await receive(aftercare);
    expect([router.url, seen]).toEqual(['/', []]);
    letGo();
    onTestFinished(TestBed.inject(Engagement).begin(() => true));
    await receive(aftercare);
    expect([router.url, seen]).toEqual(['/', ['news 您有新的售后消息']]);
  });

  it('open no chat page for the chat that is on screen, but for any other, and once it has gone', async () => {
    const { receive, router } = setUpPush();
    const shown = vi.spyOn(TestBed.inject(NetService), 'isInChat').mockImplementation((id) => id === '7');
    await receive(chat, 3);
    expect(router.url).toBe('/');
    await receive({ type: 'chat', questionId: 8 }, 2);
    expect(router.url).toContain('questionId=8');
    shown.mockRestore();
    await receive(chat, 1);
    expect(router.url).toContain('questionId=7');
  });

  it('add a step to "back" only for a chat that is not on screen', async () => {
    const { receive, location } = setUpPush();
    await receive(chat, 3);
    await receive(chat, 2);
    await receive({ type: 'chat', orderId: 7 }, 1);
    expect((location as SpyLocation).urlChanges.map((change) => change.startsWith('replace'))).toEqual([
      false,
      true,
      false,
    ]);
  });

  it('add none for an order’s chat that was opened by its session', async () => {
    const { receive, location, router } = setUpPush();
    await router.navigateByUrl('/chat?sessionId=3');
    await receive({ type: 'chat', orderId: 7 });
    expect((location as SpyLocation).urlChanges.at(-1)).toMatch(/^replace.*orderId=7/);
  });
});

describe('stored pushes', () => {
  const packet = (message: unknown) => ({ message: JSON.stringify(message), time: 1 });
  const [chat, urge] = [packet({ type: 'chat' }), packet({ type: 'urge' })];
  const [offered, called] = [packet(offer('7')), packet(signal('call', 'friend'))];

  it.each([
    [JSON.stringify([chat, offered, called, urge]), [chat, urge, called]],
    [JSON.stringify([urge, { message: '{' }, null, chat]), [urge, chat]],
    [JSON.stringify(chat), []],
    ['[', []],
  ])('%s', (stored, expected) => expect(messageListMerge(stored)).toEqual(expected));

  it.each([
    ['an offer that was cancelled since', [offer('7'), solve('2', '7')], ['silence']],
    ['a call that was given up since', [signal('call', 'friend'), signal('hangup', 'friend')], ['silence']],
    ['an offer that still stands', [solve('2', '6'), offer('7')], RINGS],
  ])('leave the shell’s ring right after %s', (_, messages, expected) => {
    const { dispatcher, seen } = setUpPush();
    dispatcher.replay(JSON.stringify(messages.map((message) => ({ ...packet(message), time: Date.now() }))));
    expect(seen).toEqual(expected);
  });
});
