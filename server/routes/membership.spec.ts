import { expect, it, vi } from 'vitest';
import type { Data } from '@/records/api-response';
import type { MemberInfo, MembershipLabel } from '@/records/membership';
import { DAY } from '../frame/time';
import { LABELS } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const my = async (userId: string, query: object = {}) =>
  (await call<Data<MemberInfo[]>>(userId, 'GET /velko/member/my', query)).data;

it('leads from a user’s own memberships to the labels that they cover', async () => {
  const [{ memId }] = await my(PEOPLE.pupil.id, { state: '1' });
  const covered = await call<Data<MembershipLabel[]>>(PEOPLE.pupil.id, 'POST /velko/membership/getMembershipLabels', {
    id: `404,${memId}`,
  });
  expect(covered.data).toEqual([{ memId, labelId: Number(LABELS.english.labelCode) }]);
  expect(await my(PEOPLE.blankPupil.id)).toEqual([]);
});

it.each([
  ['has not begun', -30, '1'],
  ['is over', 400, '-2'],
])('does not count a membership that %s as in force', async (_, days, state) => {
  vi.setSystemTime(Date.now() + days * DAY);
  expect([await my(PEOPLE.pupil.id, { state: '1' }), await my(PEOPLE.pupil.id)]).toMatchObject([[], [{ state }]]);
});
