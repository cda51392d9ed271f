/*
 * Buys the same product in two ways and compares the pages with the wallet and the order on the
 * server. The first test goes through address, quantity and both kinds of payment. The second
 * needs two people at once: a call, a shared board, an order placed during the call and its
 * shipping by the seller. Both start at openProduct, which expects the page to be at the home.
 */
import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { MallOrder } from '@/records/mall';
import { GOODS, SKUS } from '../../server/seeds/goods-table';
import { walletOf } from '../support/asking';
import { drawStroke, inkOf } from '../support/board';
import { expectOnline, type Person } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { exitRoom } from '../support/lesson';
import type { LocalServer } from '../support/local-server';
import { devices, expectPicture, expectSound, watchMedia } from '../support/media';
import { pickRegion } from '../support/orders';
import { payInSimulation } from '../support/payment';
import { button } from '../support/screen';
import { loseAnswers } from '../support/weak-line';

const { pupil, secondPupil, teacher, thirdTeacher } = PEOPLE;
const HOME = '/phone/home';
const RED: [number, number, number] = [255, 0, 0];
const BY_BALANCE = { header: '余额支付确认', message: '您是否使用余额支付?' };

test.use({ serverEnv: { NUMBER_IDS: '1' } });

const dialog = (page: Page, name: string) => page.getByRole('dialog', { name });
const notebooks = (page: Page) => page.getByRole('group', { name: SKUS.notebook.name });
/**
 * The wait for the toast starts together with the tap, because a toast can be gone again before a
 * later check looks for it.
 */
const tap = (page: Page, name: string | RegExp, toast: string) =>
  Promise.all([expectToast(page, toast), button(page, name).click()]);

/** From the home, so that there is a page to go back to. */
async function openProduct(page: Page): Promise<void> {
  await expectRoute(page, HOME);
  // The function runs in the browser and sees nothing of the test's scope, so the id is passed in
  // as an argument.
  await page.evaluate((id) => workbench.links.go('goodsDetail', { id }), GOODS.product.id);
}

/**
 * Asks as the teacher and narrows by customer and status. In these tests an order has status 2
 * once it is paid and 3 once it is shipped.
 */
async function newestOrder(server: LocalServer, { id }: Person, status: string): Promise<MallOrder> {
  const query = { goodsId: GOODS.product.id, customerId: id, status };
  return (await server.ok<Data<MallOrder>>(teacher.id, 'POST /velko/mall/searchOrder', query)).data;
}

test('a first purchase: she writes her address, and pays from the balance and through Alipay', async ({
  user,
  server,
}) => {
  const { usable } = await walletOf(server, secondPupil);
  const page = await user(secondPupil);
  await openProduct(page);
  await button(page, '直接购买').click();
  // She has no address yet, so the payment is refused with a hint and she stays in the dialog.
  await tap(page, /立即支付\s*￥19.9/, '请确认送货地址');

  await button(page, '添加新地址').click();
  await button(page, '新增地址').click();
  await page.getByLabel('姓名').fill('林一诺');
  await page.getByLabel('电话').fill('13900001111');
  await page.getByLabel('详细地址').fill('文三路 8 号');
  await pickRegion(page, '省', '浙江省');
  await pickRegion(page, '市', '杭州市');
  // Province and city alone are not enough. The same button saves once the district is chosen too.
  await tap(page, '保存', '您需要补全所有信息哦');
  await pickRegion(page, '区', '西湖区');
  await button(page, '保存').click();
  await page.getByRole('checkbox', { name: '默认地址' }).click();
  await expect(page.getByRole('checkbox', { name: '默认地址' })).toBeChecked();
  await button(page, '选择').click();
  await expect(dialog(page, '订单确认')).toContainText('林一诺,13900001111,浙江省杭州市西湖区文三路 8 号');

  await notebooks(page).getByLabel('数量').fill('2');
  // Two are typed and one is added: 3 × 19.9 = 59.7, the sum that the pay button must show.
  await notebooks(page).getByLabel('增加').click();
  await button(page, /立即支付\s*￥59.7$/).click();
  await Promise.all([expectToast(page, '购买成功'), answerAlert(page, BY_BALANCE, '确认')]);
  await expectRoute(page, HOME);
  // Compared loosely, since the difference of two floating-point amounts need not be exact.
  expect((await walletOf(server, secondPupil)).usable).toBeCloseTo(usable - 59.7);

  // The first purchase must have left the page, or its buttons would be found next to those of the
  // second.
  await expect(page.locator('goods-buy')).toHaveCount(0);
  await openProduct(page);
  await button(page, '直接购买').click();
  // The address has been kept as the default, so it need not be chosen again. The quantity starts
  // at one once more, hence 19.9 on the button.
  await expect(dialog(page, '订单确认')).toContainText('西湖区');
  await button(page, /立即支付\s*￥19.9/).click();
  // Declining the balance leads on to the choice between the outside ways to pay.
  await answerAlert(page, BY_BALANCE, '微信或支付宝');
  await answerAlert(page, { header: '支付确认' }, '支付宝支付');
  await payInSimulation(page);
  await expectRoute(page, HOME);
  expect(await newestOrder(server, secondPupil, '2')).toMatchObject({ price: 19.9, payType: 'alipay' });
});

test('a video purchase: she orders during the call, and the seller stays to ship it', async ({ user, server }) => {
  // No path means that the pages load nothing yet, so watchMedia is in place before the app first
  // runs. Only the buyer gets a clock to move.
  const options = { permissions: ['camera', 'microphone'], path: null };
  const [buyer, seller] = await Promise.all([user(pupil, { ...options, clock: true }), user(thirdTeacher, options)]);
  const both = [buyer, seller];
  await Promise.all(both.map(watchMedia));
  await buyer.goto('/');
  await expectOnline(server, pupil);
  await openProduct(buyer);
  await button(buyer, '视频购买').click();
  // The seller has not opened the app yet, so nobody can answer, and either text may be showing.
  await expect(dialog(buyer, '派单')).toContainText(/努力派单中|通知Zefo上线中/);
  // After a minute without an answer the search is still on. Another tap must only say so and not
  // start a second call.
  await buyer.clock.fastForward(60_000);
  await expect(buyer.getByTitle('中止派单')).toBeVisible();
  await tap(buyer, '视频购买', '正在呼叫中,请稍稍...');

  await seller.goto('/');
  await button(seller, '抢 答').click();
  await Promise.all([
    expectPicture(buyer.locator(`[id="${thirdTeacher.id}"]`)),
    expectPicture(seller.locator(`[id="${pupil.id}"]`)),
  ]);
  await Promise.all(both.map(expectSound));
  // Returns the pending poll without a matcher, so each use below states its own expectation of
  // the red pixels.
  const ink = (page: Page) => expect.poll(async () => (await inkOf(page, RED)).pixels);
  await drawStroke(
    seller,
    [150, 200, 250].map((x) => ({ x, y: 400 })),
  );
  await ink(buyer).toBeGreaterThan(0);
  await button(buyer, '工具').click();
  await button(buyer, '清除').click();
  // The buyer clears what the seller has drawn, and it must vanish on both boards.
  await Promise.all(both.map((page) => ink(page).toBe(0)));

  await button(seller, '购物车').click();
  await expect(dialog(seller, '等待下单')).toContainText('刷新订单');
  await button(buyer, '购物车').click();
  // In a call nothing is preset, unlike in the purchase from the product page. One tap on the plus
  // therefore makes 1, which the seller's view confirms below.
  await expect(notebooks(buyer).getByLabel('数量')).toHaveValue('');
  await expect(dialog(buyer, '订单确认')).toContainText(pupil.name);
  await notebooks(buyer).getByLabel('增加').click();
  await button(buyer, /立即支付/).click();
  await Promise.all([expectToast(buyer, '购买成功'), answerAlert(buyer, BY_BALANCE, '确认')]);
  // Her purchase leads back to the product page, while the seller's room stays open with the order
  // to be shipped.
  await expectRoute(buyer, '/goods-detail');

  await button(seller, '刷新订单').click();
  await expect(dialog(seller, '订单确认')).toContainText(new RegExp(`${pupil.name}.*${SKUS.notebook.name}.*数量:1`));
  await seller.getByLabel('备注').fill('多放一张贴纸');
  await tap(seller, '更新', '操作成功');
  await button(seller, '确认发货').click();
  await seller.locator('ion-select').click();
  await seller.getByRole('radio', { name: '顺丰速运' }).click();
  // Without a waybill number the shipment is refused, although the carrier is chosen.
  await tap(seller, '确认发货', '请确认运单号');
  await seller.getByLabel('货运单号').fill('SF100200');
  // The answer to the first shipping request is lost. The seller must still be told of success,
  // and the order must hold his notes, carrier and number.
  await loseAnswers(seller, '**/mall/delivery', { times: 1 });
  await tap(seller, '确认发货', '发货成功');
  const shipped = { notes: '多放一张贴纸', logisticsCompany: '顺丰速运', waybillCode: 'SF100200' };
  expect(await newestOrder(server, pupil, '3')).toMatchObject(shipped);

  await exitRoom(seller);
  await expectRoute(seller, HOME);
  // No camera or microphone track may still be live on either page once the room has been left.
  for (const page of both)
    await expect.poll(async () => Object.values(await devices(page)).flat()).not.toContain('live');
});
