/*
 * Places and pays for orders by calls to the server, without a page, and works the pop-ups that
 * open over a page. A refused call throws, so an id that comes back belongs to an accepted order.
 */
import type { Locator, Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import { SKUS } from '../../server/seeds/goods-table';
import type { LocalServer } from './local-server';
import { answerAlert, press } from './screen';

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

export async function pickRegion(page: Page, level: string, name: string): Promise<void> {
  // The level's place in this list is the place of its select on the page: "市" gives 1, the
  // second.
  await page.locator('ion-select').nth(['省', '市', '区'].indexOf(level)).click();
  await page.getByRole('radio', { name }).click();
  await answerAlert(page, { header: level }, '确认');
}

/** Takes a step: a button, perhaps an entry of its pop-over, and the confirmation. */
export async function confirmed(within: Page | Locator, name: string, entry?: string): Promise<void> {
  // Of the two, only a locator has a `page` method. The entry and the alert are looked for in the
  // whole page, not just inside `within`.
  const page = 'page' in within ? within.page() : within;
  await press(within, name);
  if (entry) await press(page, entry);
  await answerAlert(page, { header: '操作确认', message: '是否确认此操作?' }, '确认');
}
