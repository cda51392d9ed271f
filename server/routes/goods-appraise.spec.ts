import { expect, it } from 'vitest';
import type { Data, Page } from '@/records/api-response';
import type { GoodsAppraise } from '@/records/goods';
import { OK, seek, send } from '../data/goods/testing';
import { orders } from '../data/orders/orders';
import { chen, otherPupil, pupil } from '../data/questions/testing';
import { GOODS } from '../seeds/goods-table';
import { ORDERS } from '../seeds/order-table';
import { call, useSeededServer } from '../testing';

useSeededServer();

const NOT_OWN = '只能修改或删除自己的评论';

const save = (userId: string, body: object) => call<Data<string>>(userId, 'POST /velko/goodsAppraise/save', body);
const remove = (userId: string, id: string) => call(userId, 'POST /velko/goodsAppraise/delete', { id });
const load = async (goodsId: string) =>
  (await call<Page<GoodsAppraise>>(chen, 'POST /velko/goodsAppraise/load', { goodsId, pageSize: 100 })).rows;
const withOrder = async (userId: string, body: object) =>
  (await call<Data<GoodsAppraise | null>>(userId, 'POST /velko/goodsAppraise/withOrder', body)).data;
const about = ({ id }: { id: string }) => ({ orderId: id, goodsId: orders.get(id)!.goodsId });

it('marks a goods for whoever has appraised it', async () => {
  const { id: goodsId } = GOODS.free;
  const isMarked = async (userId: string) => (await seek(userId, goodsId)).data.appraiseFlag;
  const { data: id } = await save(pupil, { goodsId, content: '好' });
  expect([await isMarked(pupil), await isMarked(otherPupil)]).toEqual([true, false]);
  await remove(pupil, id);
  expect(await isMarked(pupil)).toBe(false);
});

it('keeps a comment as typed and without stars, for its author alone to change and delete', async () => {
  const goodsId = GOODS.free.id;
  const { data: id } = await save(pupil, { id: '', goodsId, content: 'null', grade: 1, userId: chen });
  expect(await load(goodsId)).toMatchObject([{ id, content: 'null', userName: '小满', location: '杭州市' }]);
  const owner = GOODS.free.owner.id;
  expect([(await save(owner, { id, goodsId })).msg, (await remove(owner, id)).msg]).toEqual([NOT_OWN, NOT_OWN]);

  await save(pupil, { id, ...about(ORDERS.unappraised), content: '666', grade: 1 });
  expect((await load(goodsId)).map(({ content, grade }) => [content, grade])).toEqual([['666', undefined]]);
  expect((await seek(pupil, goodsId)).data).toMatchObject({ appraise: 1, grade: 0 });
  await remove(pupil, id);
  expect((await seek(pupil, goodsId)).data.appraise).toBe(0);
});

it('gives a completed order one appraisal, whose stars count in the grade', async () => {
  const order = about(ORDERS.unappraised);
  const earlier = (await load(order.goodsId)).flatMap(({ grade }) => grade ?? []);
  const { appraise } = (await seek(pupil, order.goodsId)).data;
  expect(await withOrder(pupil, order)).toBeNull();

  const [first, second] = await Promise.all([4, 4].map((grade) => save(pupil, { ...order, grade })));
  expect([second.data, orders.get(order.orderId)?.evaluationStatus]).toEqual([first.data, '1']);
  await save(pupil, { ...(await withOrder(pupil, order)), grade: 1, content: '{"txt":"改了"}' });
  expect(await withOrder(pupil, order)).toMatchObject({ id: first.data, grade: 1, content: '{"txt":"改了"}' });
  const grade = earlier.reduce((sum, stars) => sum + stars, 1) / (earlier.length + 1);
  expect((await seek(pupil, order.goodsId)).data).toMatchObject({ appraise: appraise + 1, grade });

  expect([await withOrder(otherPupil, order), (await save(otherPupil, order)).msg]).toEqual([null, NOT_OWN]);
  await remove(pupil, first.data);
  expect(orders.get(order.orderId)?.evaluationStatus).toBe('0');
});

it('takes stars only from the buyer, after the receipt, and for the goods that she bought', async () => {
  const order = about(ORDERS.unappraised);
  const refusals: [string, object, string][] = [
    [chen, order, '订单不存在'],
    [pupil, about(ORDERS.shipped), '订单完成后才能评价'],
    [pupil, { ...order, goodsId: GOODS.service.id }, '订单与商品不符'],
    [pupil, { ...order, grade: 6 }, '请给星级评分'],
  ];
  for (const [userId, body, msg] of refusals) expect((await save(userId, body)).msg).toBe(msg);
});

it('lets a buyer still see and appraise a goods that is deleted, but nobody comment on it', async () => {
  const order = about(ORDERS.unappraised);
  await send(chen, 'delete', { id: order.goodsId });
  expect([(await seek(pupil, order.goodsId)).msg, (await save(pupil, order)).msg]).toEqual([OK, OK]);
  expect((await save(pupil, { goodsId: order.goodsId })).code).toBe(500);
});
