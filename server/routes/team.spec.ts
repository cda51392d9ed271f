import { expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { SpreadMemberInfo } from '@/records/user';
import { MARKETPLACE, ofUser, transfer, usable, type Purpose } from '../data/money/ledger';
import { DAY, timeText } from '../frame/time';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const { teacher, secondTeacher, blankTeacher, pupil } = PEOPLE;

const count = async (userId: string, cycle: string) =>
  (await call<Data<number>>(userId, 'POST /velko/user/countSpread', { cycle })).data;
const list = (userId: string, query: object = {}) =>
  call<Page<SpreadMemberInfo>>(userId, 'GET /velko/user/listSpread', {
    orderByColumn: 'create_time',
    isAsc: 'desc',
    ...query,
  });
const bind = (userId: string, id: string) => call(userId, 'POST /velko/user/bindingSpread', { id });

it.each([
  ['w', 0.9, 5],
  ['m', 1.8, 10],
  ['s', 2.7, 15],
  ['h', 3.6, 19],
  ['y', 4.5, 25],
])('sums only earnings, and counts who joined, in the period "%s"', async (cycle, income, members) => {
  const booking = { from: MARKETPLACE, to: usable(ofUser(blankTeacher.id)), fen: 100, feeFen: 10, title: '' };
  for (const days of [6, 8, 32, 93, 185, 367])
    for (const purpose of ['earning', 'top-up', 'refund', 'release'] satisfies Purpose[])
      transfer({ ...booking, purpose, createTime: timeText(Date.now() - days * DAY) });
  const summary = await call<Data<number>>(blankTeacher.id, 'POST /velko/finance/incomeSummary', { cycle });
  expect([summary.data, await count(teacher.id, cycle)]).toEqual([income, members]);
});

it('lists the own team alone, by a part of the name', async () => {
  expect((await list(teacher.id, { name: ' 王' })).rows.map(({ name }) => name)).toEqual([
    '王老师',
    '王梓萱',
    '王思远',
  ]);
  expect([(await list(teacher.id, { name: null })).total, (await list(pupil.id)).total]).toEqual([25, 0]);
});

it('binds a user once, from now on, and neither oneself nor one’s referrer', async () => {
  expect(await bind(teacher.id, pupil.id)).toMatchObject({ data: { id: pupil.id, name: pupil.name } });
  expect([(await list(teacher.id)).rows[0].id, await count(teacher.id, 'w')]).toEqual([pupil.id, 6]);
  for (const [userId, id, reason] of [
    [teacher.id, pupil.id, '已在'],
    [secondTeacher.id, pupil.id, '已有推荐人'],
    [teacher.id, teacher.id, '自己'],
    [pupil.id, teacher.id, '自己的推荐人'],
    [teacher.id, '13900009999', '不存在'],
  ])
    expect((await bind(userId, id)).msg).toContain(reason);
});
