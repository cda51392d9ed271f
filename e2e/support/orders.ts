import type { Data } from '@/records/api-response';
import { SKUS } from '../../server/seeds/goods-table';
import type { LocalServer } from './local-server';

export const HOME = {
  receiptName: '林一诺',
  receiptMobile: '13800000002',
  receiptAddress: '浙江省杭州市西湖区',
  receiptDetailAddress: '学院路7号',
};

/** An order of one piece that nobody has paid yet. */
export async function placeOrder(
  server: LocalServer,
  buyer: { id: string },
  { id, goodsId, price }: { id: string; goodsId: string; price: number } = SKUS.notebook,
): Promise<string> {
  const purchase = { goodsId, price, skuList: [{ skuId: id, num: 1 }], orderAttr: HOME };
  return (await server.ok<Data<string>>(buyer.id, 'POST /velko/mall/buy', purchase)).data;
}

/** Like `placeOrder`, and paid from the balance. */
export async function paidOrder(...order: Parameters<typeof placeOrder>): Promise<string> {
  const [server, buyer] = order;
  const orderId = await placeOrder(...order);
  await server.ok(buyer.id, 'POST /velko/finance/balancePay', { orderId, orderType: 'BG' });
  return orderId;
}
