import { expect, it } from 'vitest';
import type { Data } from '@/records/api-response';
import type { LabelInfo } from '@/records/labels';
import type { Routes } from '../frame/operation';
import { CATEGORIES, LABELS, MAIN_SCENES } from '../seeds/catalogue';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const userId = PEOPLE.blankPupil.id;
const UNIVERSITY = ['大学', '公共课', '考研'];

const names = async (route: keyof Routes, query?: object) =>
  (await call<Data<{ name: string }[]>>(userId, route, query)).data.map(({ name }) => name);

it('finds a main scene with its categories by the name of either', async () => {
  for (const name of ['大学', ' 考研']) expect(await names('GET /velko/scene/list', { name })).toEqual(UNIVERSITY);
});

it('lists a category’s labels whatever is left over from a search', async () => {
  const query = { sceneCode: CATEGORIES.exams.id, name: '兴趣', parentId: '', pageNum: 1 };
  expect(await names('GET /velko/labels/list', query)).toEqual(['考研数学', '考研英语', '考研政治']);
});

it('keeps the last main scene as the default, and never a category', async () => {
  expect(await names('GET /velko/scene/listMyScene')).toEqual([]);
  for (const { id } of [MAIN_SCENES.school, MAIN_SCENES.university, CATEGORIES.junior]) {
    await call(userId, 'POST /velko/scene/setMyScene', { id: Number(id) });
  }
  expect(await names('GET /velko/scene/listMyScene')).toEqual(UNIVERSITY);
});

it('prices the charity label, and no other, at nothing', async () => {
  const { data } = await call<Data<LabelInfo[]>>(userId, 'GET /velko/labels/list');
  const free = data.filter(({ pricePiece, priceTime }) => !/:[1-9]|\./.test(`${pricePiece}${priceTime}`));
  expect(free.map(({ id }) => String(id))).toEqual([LABELS.charity.labelCode]);
});
