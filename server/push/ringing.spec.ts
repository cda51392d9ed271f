import { beforeEach, expect, it, vi } from 'vitest';
import type { CallSignal } from '@/records/push-messages';
import { nameFor } from '../data/names';
import { rosterEntries } from '../data/rosters';
import { startSession } from '../data/login/sessions';
import { faceOf } from '../data/users';
import { SECOND } from '../frame/time';
import { signal } from '../rooms/testing';
import { PEOPLE } from '../seeds/people';
import { call, callWithToken, useSeededServer } from '../testing';
import { startWatching } from '../watch';
import { connectDevice } from './testing';

useSeededServer();
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  return startWatching();
});

const [caller, callee] = [PEOPLE.pupil.id, PEOPLE.teacher.id];
const signalsOf = ({ texts }: { texts: string[] }) => texts.map((text): CallSignal => JSON.parse(text));
const codesOf = (device: { texts: string[] }) => signalsOf(device).map(({ code }) => code);

it('rings with the name and the face of the account, whatever the caller claims', async () => {
  const device = connectDevice(callee);
  await signal(caller, callee, 'call', { userName: '妈妈', userAvatar: 'https://example.test/a.jpg', kinds: 'help' });
  const { name: userName, avatar: userAvatar } = faceOf(caller);
  expect(signalsOf(device)).toEqual([
    { type: 'call', code: 'call', userId: caller, userName, userAvatar, kinds: 'help' },
  ]);
});

it.each([
  [caller, callee],
  [callee, caller],
])('does not ring when %s has barred %s', async (userId, partnerId) => {
  const device = connectDevice(callee);
  rosterEntries.add({ userId, partnerId, list: 'black' });
  expect([(await signal(caller, callee, 'call')).code, device.texts]).toEqual([500, []]);
});

it.each(['accept', 'reject'])('stops on the other devices when one of them says "%s"', async (code) => {
  const tokens = [startSession(callee), startSession(callee)];
  const devices = [...tokens.map((token) => connectDevice(callee, token)), connectDevice(caller)];
  await signal(caller, callee, 'call');
  const data = JSON.stringify({ type: 'call', code, userId: callee });
  await callWithToken(tokens[0], 'POST /system/oss/sendPtpMessage', { to: caller, data });
  devices[2].close();
  vi.advanceTimersByTime(60 * SECOND);
  expect(devices.map(codesOf)).toEqual([['call'], ['call', 'hangup'], [code]]);
  expect(signalsOf(devices[1])[1].userId).toBe(caller);
});

it('reaches a callee who connects while it rings, and none that connects later', async () => {
  await signal(caller, callee, 'call');
  await signal(PEOPLE.secondPupil.id, callee, 'call');
  const first = connectDevice(callee);
  expect(signalsOf(first).map(({ code, userId }) => [code, userId])).toEqual([
    ['call', caller],
    ['call', nameFor(callee, PEOPLE.secondPupil.id)],
  ]);
  await signal(callee, caller, 'reject');
  vi.advanceTimersByTime(30 * SECOND);
  expect(connectDevice(callee).texts).toEqual([]);
});

it.each([
  ['after 30 s', () => vi.advanceTimersByTime(SECOND)],
  ['when the caller goes offline', (last: { close: () => void }) => last.close()],
])('ends for the callee %s, and can then not be accepted', async (_, end) => {
  const [ringing, first, last] = [callee, caller, caller].map((userId) => connectDevice(userId));
  await signal(caller, callee, 'call');
  first.close();
  vi.advanceTimersByTime(29 * SECOND);
  expect(codesOf(ringing)).toEqual(['call']);
  end(last);
  expect(signalsOf(ringing).slice(1)).toMatchObject([{ code: 'hangup', userId: caller }]);
  const log = await call(callee, 'POST /velko/callLog/create', { fromUserId: caller, kinds: 'common' });
  expect([log.msg, (await signal(callee, caller, 'accept')).msg]).toEqual(['对方已挂断', '对方已挂断']);
});

it.each([
  ['until the next call', () => signal(caller, callee, 'call')],
  ['while the callee waits for her', () => signal(callee, caller, 'hangup')],
])('is answered once more for a caller whose line was down just then, %s', async (_, end) => {
  const before = connectDevice(caller);
  await signal(caller, callee, 'call');
  await signal(callee, caller, 'accept', { callId: '4' });
  before.close();
  const back = connectDevice(caller);
  expect(signalsOf(back)).toMatchObject([{ code: 'accept', callId: '4' }]);
  back.close();
  await end();
  expect(connectDevice(caller).texts).toEqual([]);
});
