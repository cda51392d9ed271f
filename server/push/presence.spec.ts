import { expect, it, onTestFinished } from 'vitest';
import type { Data } from '@/records/api-response';
import type { UserProfileInfo } from '@/records/user';
import { endSession, startSession } from '../data/login/sessions';
import { pass, useStillClock } from '../data/questions/testing';
import { SECOND } from '../frame/time';
import { PEOPLE } from '../seeds/people';
import { call, callWithToken, useSeededServer } from '../testing';
import { comeOnline, stateOf } from './presence';
import { connectDevice } from './testing';

const { teacher, secondTeacher, pupil } = PEOPLE;
const REPEATED = { state: '1', keepsRest: true };
const MARKED: Record<string, object> = { again: REPEATED, own: { state: '1', endsRest: true } };

useSeededServer();
useStillClock();

it.each([
  ['2', '2'],
  ['2 1', '1'],
  ['3 1', '1'],
  ['3 2 1', '3'],
  ['3 2 2 1', '3'],
  ['3 2 1 1', '1'],
  ['3 2 1 again', '3'],
  ['3 own', '1'],
  ['3 2 own', '2'],
  ['3 2 own 1', '1'],
  ['2 3 again', '3'],
  ['2 again', '1'],
  ['2 close', '0'],
  ['2 close open', '1'],
  ['3 2 close open', '3'],
  ['2 open close', '2'],
  ['2 open close wait', '1'],
  ['2 open close 2 wait', '2'],
  ['3 2 open close wait', '3'],
  ['3 logout', '1'],
  ['0', '1'],
])('after "%s" a user is in state %s', async (steps, state) => {
  const token = startSession(teacher.id);
  const connections = [comeOnline(teacher.id, token)];
  onTestFinished(() => connections.forEach((close) => close()));
  for (const step of steps.split(' ')) {
    if (step === 'open') connections.push(comeOnline(teacher.id, token));
    else if (step === 'close') connections.shift()?.();
    else if (step === 'logout') endSession(token);
    else if (step === 'wait') pass(15 * SECOND);
    else await callWithToken(token, 'POST /velko/user/updateState', MARKED[step] ?? { state: step });
  }
  expect(stateOf(teacher.id)).toBe(state);
});

it('tells a user alone, and also a busy one, whether he rests', async () => {
  const read = async (userId: string) =>
    (await call<Data<UserProfileInfo>>(userId, `GET /velko/userProfile/${teacher.id}`)).data.teaState;
  expect(await read(teacher.id)).toBe('1');
  for (const state of ['3', '2']) await call(teacher.id, 'POST /velko/user/updateState', { state });
  expect([await read(teacher.id), await read(pupil.id)]).toEqual(['3', undefined]);
});

it.each(['1', '3'])('keeps a user of state %s busy until both devices that rang are free', async (before) => {
  connectDevice(teacher.id);
  const [tablet, phone] = [startSession(teacher.id), startSession(teacher.id)];
  const report = (token: string, state: string) => callWithToken(token, 'POST /velko/user/updateState', { state });
  await report(tablet, before);
  await Promise.all([report(tablet, '2'), report(phone, '2')]);
  await report(phone, '1');
  expect(stateOf(teacher.id)).toBe('2');
  await report(tablet, '1');
  expect(stateOf(teacher.id)).toBe(before);
});

it('lets a user rest while the logins of other devices end', async () => {
  const [forgotten, own] = [startSession(teacher.id), startSession(teacher.id)];
  connectDevice(teacher.id, own);
  await callWithToken(own, 'POST /velko/user/updateState', { state: '3' });
  endSession(forgotten);
  expect(stateOf(teacher.id)).toBe('3');
});

it('keeps a user busy and online when another of their devices closes', async () => {
  connectDevice(teacher.id);
  const other = connectDevice(teacher.id);
  await call(teacher.id, 'POST /velko/user/updateState', { state: '2' });
  other.close();
  expect(stateOf(teacher.id)).toBe('2');
  const ids = [secondTeacher.id, teacher.id, teacher.id, ''].join();
  expect(await call(pupil.id, 'POST /velko/user/whoOnline', { ids })).toMatchObject({ data: [{ id: teacher.id }] });
});
