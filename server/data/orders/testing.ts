import type { Data } from '@/records/api-response';
import type { MallOrder } from '@/records/mall';
import { GOODS, SKUS } from '../../seeds/goods-table';
import { PEOPLE } from '../../seeds/people';
import { call } from '../../testing';

/** The buyer has no seeded order; the staff member is of the seeded product. */
export const [buyer, owner] = [PEOPLE.secondPupil.id, PEOPLE.teacher.id];
export const [staff, stranger] = [PEOPLE.thirdTeacher.id, PEOPLE.secondTeacher.id];

export const ADDRESS = {
  receiptName: '林一诺',
  receiptMobile: '13800000002',
  receiptAddress: '浙江省杭州市西湖区',
  receiptDetailAddress: '文二路1号',
};
export const PARCEL = { logisticsCompany: '顺丰速运', logisticsCode: 'SF', waybillCode: 'SF100' };

/** Three notebooks at 19.9. */
export const PURCHASE = {
  goodsId: GOODS.product.id,
  price: 59.7,
  skuList: [{ skuId: SKUS.notebook.id, num: 3 }],
  orderAttr: ADDRESS,
};

export const mall = <T = unknown>(userId: string, name: string, body: object = {}) =>
  call<Data<T>>(userId, `POST /velko/mall/${name}`, body);
export const readOrder = async (userId: string, id: string) =>
  (await mall<MallOrder>(userId, 'getOrderInfo', { id })).data;
export const buy = (userId: string = buyer, changes: object = {}) =>
  mall<string>(userId, 'buy', { ...PURCHASE, ...changes });
export const pay = (userId: string, orderId: string) =>
  call(userId, 'POST /velko/finance/balancePay', { orderId, orderType: 'BG' });

/** Answers the id of a new order that is paid from the balance. */
export async function paidOrder(userId: string = buyer, changes: object = {}): Promise<string> {
  const { data: id } = await buy(userId, changes);
  await pay(userId, id);
  return id;
}
