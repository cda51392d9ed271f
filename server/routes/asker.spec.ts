import { expect, it, vi } from 'vitest';
import type { Data } from '@/records/api-response';
import type { UserAsker } from '@/records/asker';
import { askerOf, askers } from '../data/identities';
import { LABELS } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';
import { DAY } from '../frame/time';

useSeededServer();

const { pupil, secondPupil, blankPupil } = PEOPLE;
const { maths, english, charity } = LABELS;

const list = async (userId: string, which: 'my' | 'buyed') =>
  (await call<Data<UserAsker[]>>(userId, `GET /velko/userAsker/${which}`)).data;

it('follows a label once, and only the catalogue says whether it is free', async () => {
  for (const label of [maths, maths, charity, { labelCode: '999' }]) {
    await call(blankPupil.id, 'POST /velko/userAsker', { ...label, free: 'Y', userId: pupil.id });
  }
  expect(await list(blankPupil.id, 'my')).toMatchObject([
    { ...maths, free: 'N' },
    { ...charity, free: 'Y' },
  ]);
});

it.each([
  ['another’s label', secondPupil, maths],
  ['a label that a membership covers', pupil, english],
])('refuses to drop %s', async (_, caller, { labelCode }) => {
  const { id } = askerOf(pupil.id, labelCode)!;
  expect((await call(caller.id, `DELETE /velko/userAsker/${id}`)).code).toBe(500);
  expect(askers.get(id)).toBeDefined();
});

it('counts a label as bought for the buyer alone, until the membership ends', async () => {
  expect([await list(pupil.id, 'buyed'), await list(secondPupil.id, 'buyed')]).toMatchObject([[english], []]);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 400 * DAY });
  expect(await list(pupil.id, 'buyed')).toEqual([]);
});
