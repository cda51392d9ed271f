import { expect, it } from 'vitest';
import type { Page } from '@/records/api-response';
import type { QaInfo } from '@/records/dict';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

it.each([
  ['STU', '怎么办', ['提问', '设备']],
  ['TEA', '怎么办', ['设备']],
  ['null', '为什么', ['接单']],
])('finds help for the role %s by the words %s', async (scope, title, kinds) => {
  const { rows } = await call<Page<QaInfo>>(PEOPLE.pupil.id, 'GET /velko/qa/list', { scope, title });
  expect(rows.map((row) => row.kinds)).toEqual(kinds);
});
