import { expect, it } from 'vitest';
import type { Page } from '@/records/api-response';
import type { BindingInfo } from '@/records/user';
import { chen, otherPupil, pass, pupil, su, useStillClock } from '../data/questions/testing';
import { DAY } from '../frame/time';
import { PEOPLE } from '../seeds/people';
import { SIGNINGS } from '../seeds/signing-table';
import { call, useSeededServer } from '../testing';

useSeededServer();
useStillClock();

const parent = PEOPLE.parent.id;
const bind = (userId: string, partnerId?: string, more = {}) =>
  call(userId, 'POST /velko/binding/add', { partnerId, ...more });
const list = async (userId: string, which: 'my' | 'withMe') =>
  (await call<Page<BindingInfo>>(userId, `GET /velko/binding/${which}`, { kinds: 'P' })).rows;

it('binds for the caller alone, whatever else is sent, and shows it to both sides', async () => {
  const [seeded] = await list(pupil, 'my');
  await bind(otherPupil, parent, { id: seeded.id, userId: pupil, kinds: 'X', partnerName: '别人' });
  const made = { userId: otherPupil, userName: '林一诺', kinds: 'P', partnerId: parent, partnerName: '小满妈妈' };
  expect(await list(otherPupil, 'my')).toMatchObject([made]);
  expect(await list(parent, 'withMe')).toMatchObject([seeded, made]);
  expect([await list(parent, 'my'), await list(pupil, 'withMe')]).toEqual([[], []]);
});

it.each([
  [pupil, undefined, '请输入账号'],
  [pupil, '13900000000', '该账号不存在'],
  [pupil, pupil, '不能绑定自己'],
  [pupil, su, '存在签约答疑关系，不可绑定'],
  [su, pupil, '存在签约答疑关系，不可绑定'],
  [pupil, SIGNINGS.requested.teacher.id, '存在签约答疑关系，不可绑定'],
  [pupil, SIGNINGS.refused.teacher.id, '操作成功'],
])('answers %s, who binds %s: %s', async (userId, partnerId, msg) => {
  expect((await bind(userId, partnerId)).msg).toBe(msg);
});

it('allows a change after three months, which naming the same partner does not start anew', async () => {
  await bind(otherPupil, parent);
  pass(88 * DAY);
  expect([(await bind(otherPupil, chen)).code, (await bind(otherPupil, parent)).code]).toEqual([500, 200]);
  pass(5 * DAY);
  expect([(await bind(otherPupil, chen)).code, (await bind(otherPupil, parent)).code]).toEqual([200, 500]);
  expect(await list(otherPupil, 'my')).toMatchObject([{ partnerId: chen }]);
});
