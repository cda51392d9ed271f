import { expect, it, vi } from 'vitest';
import { api } from './api';
import { startSession } from './data/login/sessions';
import { agreeOnRoom } from './data/calls';
import { meetDeadlines } from './frame/deadlines';
import type { Routes } from './frame/operation';
import { dumpStore } from './frame/store';
import { OPERATIONS } from './operations';
import { PEOPLE } from './seeds/people';
import { settings } from './frame/settings';
import { call, callWithToken, useSeededServer } from './testing';
import { DAY, HOUR } from './frame/time';

useSeededServer();

const REFRESH = 'GET /velko/user/refreshToken';

it('answers 401 without a login, except on the ways in and out', async () => {
  for (const route of Object.keys(OPERATIONS) as (keyof typeof OPERATIONS)[]) {
    const { code } = await callWithToken('made-up', route);
    expect(code === 401, route).toBe(!/ \/(captchaImage|logout|velko\/login\/.*)$/.test(route));
  }
});

it('ends only the token that logs out', async () => {
  const [phone, tablet] = [startSession(PEOPLE.pupil.id), startSession(PEOPLE.pupil.id)];
  await callWithToken(phone, 'POST /logout');
  expect((await callWithToken(phone, REFRESH)).code).toBe(401);
  expect(await callWithToken(tablet, REFRESH)).toMatchObject({ code: 200, userType: 'STU', userName: '小满' });
});

it.each<keyof Routes>(['GET /velko/labels/list', 'POST /velko/user/changePwd'])(
  'lets a login expire unless it is used, be it for a refused request (%s)',
  async (route) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const [used, unused] = [startSession(PEOPLE.pupil.id), startSession(PEOPLE.pupil.id)];
    vi.advanceTimersByTime(20 * DAY);
    await callWithToken(used, route);
    vi.advanceTimersByTime(20 * DAY);
    expect((await callWithToken(used, REFRESH)).code).toBe(200);
    expect((await callWithToken(unused, REFRESH)).code).toBe(401);
  },
);

it('writes down once a day that a login is used', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const token = startSession(PEOPLE.pupil.id);
  const written = new Set<string>();
  for (let hour = 0; hour < 72; hour++) {
    await callWithToken(token, REFRESH);
    written.add(JSON.stringify([...dumpStore()]));
    vi.advanceTimersByTime(HOUR);
  }
  expect(written.size).toBe(3);
});

it.each([
  ['/velko/login/mobile', '{broken', 400],
  ['/velko/nothing', '{}', 404],
])('refuses POST %s with %s as HTTP 200', async (path, body, code) => {
  const response = await api.request(path, { method: 'POST', body });
  expect([response.status, (await response.json()).code]).toEqual([200, code]);
});

it.each([
  ['the user’s login', REFRESH, PEOPLE.pupil.id, 200],
  ['a refusal', REFRESH, null, 401],
  ['an unknown address', 'GET /velko/nothing', PEOPLE.pupil.id, 404],
])('lets no browser keep %s for the next user', async (_, route, userId, code) => {
  const headers = { authorization: `Bearer ${userId ? startSession(userId) : ''}` };
  const response = await api.request(route.split(' ')[1], { headers });
  expect([(await response.json()).code, response.headers.get('cache-control')]).toEqual([code, 'no-store']);
});

it.each<[string, keyof Routes, string | null, number]>([
  ['a stranger', 'POST /velko/user/feedback', null, 401],
  ['a stranger at the door', 'POST /velko/login/mobile', null, 413],
  ['a user', 'POST /velko/user/feedback', PEOPLE.pupil.id, 413],
  ['a teacher', 'POST /velko/questionsQueue/complete', PEOPLE.teacher.id, 413],
])('reads no 20 MB of %s for %s', async (_, route, userId, code) => {
  const [method, path] = route.split(' ');
  const body = JSON.stringify({ content: 'x'.repeat(20_000_000) });
  const headers = {
    authorization: `Bearer ${userId ? startSession(userId) : ''}`,
    'content-length': String(body.length),
  };
  const request = new Request(`http://localhost${path}`, { method, headers, body });
  const response = await api.request(request);
  expect([(await response.json()).code, request.bodyUsed]).toEqual([code, false]);
  // What nobody reads stands in the way of the next request.
  expect(response.headers.get('connection')).toBe(code === 413 ? 'close' : null);
});

it('clears away ended logins, unpaid top-ups and old agreements on a room', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const before = dumpStore();
  await call(PEOPLE.pupil.id, 'POST /velko/finance/deposit', { amount: 50 });
  agreeOnRoom('0120120120', PEOPLE.pupil.id, PEOPLE.teacher.id);
  const made = [...dumpStore().keys()].filter((key) => !before.has(key));
  expect(made.map((key) => key.split(' ')[0]).sort()).toEqual(['agreedRoom', 'session', 'trade']);
  vi.advanceTimersByTime(31 * DAY);
  meetDeadlines();
  expect(made.filter((key) => dumpStore().has(key))).toEqual([]);
});

it.each([
  ['http', {}],
  ['https', { 'x-forwarded-proto': 'https' }],
])('names files by the host through which the client came, and by %s', async (protocol, passedOn) => {
  const headers = { authorization: `Bearer ${startSession(PEOPLE.pupil.id)}`, ...passedOn };
  const response = await api.request('http://192.168.1.5:8100/velko/userProfile/self', { headers });
  expect((await response.json()).data.avatar).toContain(
    `${protocol}://192.168.1.5:${settings.filesPort}/velko-images/`,
  );
});
