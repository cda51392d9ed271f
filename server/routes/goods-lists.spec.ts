import { expect, it } from 'vitest';
import type { GoodsInfo } from '@/records/goods';
import { list, listedIds } from '../data/goods/testing';
import { chen, he, otherPupil, pupil } from '../data/questions/testing';
import { NINGBO } from '../seeds/accounts';
import { LABELS } from '../seeds/catalogue';
import { GOODS } from '../seeds/goods-table';
import { useSeededServer } from '../testing';

useSeededServer();

const { maths, english, universityEnglish } = LABELS;
const BOTH_ENGLISH = `${english.labelCode},${universityEnglish.labelCode}`;

it.each<[string, object, (goods: GoodsInfo) => boolean]>([
  ['discover', { labelCode: maths.labelCode }, ({ labelName }) => labelName === '数学'],
  ['discover', { labelCode: BOTH_ENGLISH }, ({ labelName }) => labelName === '英语'],
  ['follow', {}, ({ ownerId }) => ownerId === chen],
  ['locality', { cityCode: NINGBO.cityCode }, ({ ownerId }) => ownerId === he],
  ['search', { title: '函数' }, ({ title }) => title.includes('函数')],
  ['search', { title: ' WHICH' }, ({ id }) => id === GOODS.free.id],
  ['search', { labelCode: maths.labelCode, labelName: '数学' }, ({ labelName }) => labelName === '数学'],
])('%s with %o answers its part of all audited goods', async (name, query, belongs) => {
  const wanted = (await list(pupil, 'discover', { labelCode: 'suggest' })).rows.filter(belongs);
  expect(wanted).not.toEqual([]);
  expect(await list(pupil, name, query)).toMatchObject({ rows: wanted, total: wanted.length });
});

it('finds nothing for wildcards, or for somebody who follows nobody', async () => {
  expect([await listedIds(pupil, 'search', { title: '%%' }), await listedIds(otherPupil, 'follow')]).toEqual([[], []]);
});

it('pages from the newest, and shows a returned goods to its owner alone', async () => {
  const query = { labelCode: maths.labelCode, pageSize: 10 };
  const [first, second] = await Promise.all([1, 2].map((pageNum) => list(pupil, 'discover', { ...query, pageNum })));
  expect([first.total, first.rows[0].id, second.rows.length]).toEqual([12, GOODS.service.id, 2]);
  expect(await listedIds(chen, 'my')).toContain(GOODS.returned.id);
  expect(await listedIds(chen, 'search')).not.toContain(GOODS.returned.id);
  expect(await listedIds(pupil, 'my', { ownerId: chen })).toEqual([]);
});
