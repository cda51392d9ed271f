import { expect, it } from 'vitest';
import type { Data } from '@/records/api-response';
import type { UserAddress } from '@/records/user';
import { PEOPLE } from '../seeds/people';
import { call, useSeededServer } from '../testing';

useSeededServer();

const [user, stranger] = [PEOPLE.secondPupil.id, PEOPLE.blankPupil.id];
const DRAFT = { liaison: '林一诺', tel: '1', province: '浙江省', city: '杭州市', area: '西湖区', address: '文二路1号' };

const post = <T>(userId: string, name: string, body: object = {}) =>
  call<Data<T>>(userId, `POST /velko/address/${name}`, body);
const save = async (changes: object = {}) => (await post<string>(user, 'save', { ...DRAFT, ...changes })).data;
const list = async (body = {}, userId: string = user) => (await post<UserAddress[]>(userId, 'loadMine', body)).data;

it('adds, changes in place and deletes addresses, and takes no incomplete one', async () => {
  const [first, second] = [await save(), await save()];
  expect(await save({ id: first, address: '文三路2号' })).toBe(first);
  expect((await post(user, 'save', { ...DRAFT, id: first, area: ' ' })).msg).toBe('您需要补全所有信息哦');
  expect(await list()).toMatchObject([
    { ...DRAFT, id: first, address: '文三路2号', kinds: '1' },
    { id: second, kinds: '0' },
  ]);
  await post(user, 'delete', { id: first });
  expect(await list()).toMatchObject([{ id: second }]);
});

it('keeps one default for each user, which an older copy does not take away', async () => {
  const [first, second] = [await save({ kinds: '1' }), await save()];
  expect(await list({ kinds: '1' })).toMatchObject([{ id: first }]);
  await post(user, 'setDefault', { id: second });
  await save({ id: second, kinds: '0' });
  expect(await list({ kinds: '1' })).toMatchObject([{ id: second }]);
  expect(await list({ kinds: '1' }, PEOPLE.pupil.id)).toHaveLength(1);
});

it.each(['save', 'delete', 'setDefault'])("refuses to %s another user's address", async (name) => {
  const id = await save();
  expect((await post(stranger, name, { ...DRAFT, id, liaison: '别人', userId: user })).msg).toBe('地址不存在');
  expect([await list(), await list({ userId: user }, stranger)]).toMatchObject([[{ ...DRAFT, kinds: '1' }], []]);
});
