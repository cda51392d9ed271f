import { describe, expect, it } from 'vitest';
import type { Page } from '@/records/api-response';
import type { RosterEntryInfo } from '@/records/rosters';
import { nameFor } from '../data/names';
import { isBlacklisted } from '../data/rosters';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const { blankPupil: pupil, blankTeacher: teacher } = PEOPLE;

describe.each([
  ['blacklist', 'whitelist'],
  ['whitelist', 'blacklist'],
])('the %s', (list, otherList) => {
  const add = (partnerId: string) => call(pupil.id, `POST /velko/${list}/add`, { partnerId });
  const rows = async (name = list) => (await call<Page<RosterEntryInfo>>(pupil.id, `POST /velko/${name}/my`)).rows;

  it('holds a partner once, for its owner alone', async () => {
    await add(teacher.id);
    await add(teacher.id);
    expect(await rows()).toMatchObject([{ partnerId: nameFor(pupil.id, teacher.id), partnerName: teacher.name }]);
    expect(await rows(otherList)).toEqual([]);
    expect((await call(pupil.id, `POST /velko/${list}/check`, { partnerId: teacher.id }))['data']).toHaveLength(1);
    expect((await call(teacher.id, `POST /velko/${list}/check`, { partnerId: pupil.id }))['data']).toEqual([]);
    const isBlack = list === 'blacklist';
    expect([isBlacklisted(pupil.id, teacher.id), isBlacklisted(teacher.id, pupil.id)]).toEqual([isBlack, isBlack]);
  });

  it.each(['id', 'partnerId'] as const)('lets nobody but its owner remove an entry by its %s', async (field) => {
    await add(teacher.id);
    await add(PEOPLE.teacher.id);
    const [entry, other] = await rows();
    await call(teacher.id, `POST /velko/${list}/delete`, { [field]: entry[field] });
    expect(await rows()).toEqual([entry, other]);
    await call(pupil.id, `POST /velko/${list}/delete`, { [field]: entry[field] });
    expect(await rows()).toEqual([other]);
  });

  it('takes neither its owner nor an unknown user', async () => {
    expect([(await add(pupil.id)).msg, (await add('nobody')).msg]).toEqual(['不能添加自己', '用户不存在']);
  });
});

it('counts whom a user follows, and each fan once', async () => {
  const change = (userId: string, action: string) => call(userId, `POST /velko/${action}`, { partnerId: teacher.id });
  const profile = async (id: string) => (await call(pupil.id, `GET /velko/userProfile/${id}`))['data'];
  for (const action of ['follow/add', 'follow/add', 'whitelist/add']) await change(pupil.id, action);
  await change(PEOPLE.secondPupil.id, 'whitelist/add');
  await change(PEOPLE.pupil.id, 'blacklist/add');
  expect((await change(teacher.id, 'follow/add')).msg).toBe('不能添加自己');
  expect((await change(pupil.id, 'follow/check'))['data']).toHaveLength(1);
  expect(await profile(teacher.id)).toMatchObject({ fans: 2, follow: 0 });
  expect(await profile(pupil.id)).toMatchObject({ fans: 0, follow: 1 });

  await change(pupil.id, 'follow/delete');
  expect([await profile(teacher.id), await profile(pupil.id)]).toMatchObject([{ fans: 2 }, { follow: 0 }]);
});
