import { expect, it } from 'vitest';
import type { MallOrder } from '@/records/mall';
import { actionsOf, type Side } from './order-actions';

it.each([
  [{ status: '1' }, '', ''],
  [{ status: '2' }, '申请退款', '发货登记'],
  // What a withdrawn case has left behind counts no more.
  [{ status: '2', asStatus: '0' }, '申请退款', '发货登记'],
  [{ status: '3', asStatus: '2' }, '确认收货 申请退货 查看物流', '查看物流'],
  [{ status: '4' }, '再来一单 查看物流 评价', '查看物流'],
  [{ status: '4', evaluationStatus: '1' }, '再来一单 查看物流', '查看物流'],
  [{ status: '5' }, '', ''],
  [{ status: '6', asStatus: '0' }, '撤消退款', '同意退款 拒绝退款'],
  [{ status: '6', asStatus: '1' }, '撤消退款', ''],
  [{ status: '6', asStatus: '9' }, '', ''],
  [{ status: '7', asStatus: '0' }, '', '同意退货 拒绝退货'],
  [{ status: '7', asStatus: '1' }, '', ''],
  [{ status: '7', asStatus: '2' }, '退货寄回 撤消退货', ''],
  [{ status: '7', asStatus: '3' }, '', '确认收货'],
  [{ status: '7', asStatus: '9' }, '', ''],
])('an order in %j offers its buyer "%s" and its seller "%s"', (order, buyer, seller) => {
  const offered = (side: Side) => actionsOf(order as MallOrder, side).map(({ label }) => label);
  expect([offered('bought').join(' '), offered('sold').join(' ')]).toEqual([buyer, seller]);
});
