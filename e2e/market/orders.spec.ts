import type { Page } from '@playwright/test';
import { GOODS, SKUS } from '../../server/seeds/goods-table';
import { ORDERS } from '../../server/seeds/order-table';
import { walletOf } from '../support/asking';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { standStill } from '../support/inspection';
import type { LocalServer } from '../support/local-server';
import { HOME, confirmed, paidOrder, placeOrder } from '../support/orders';
import { filmedVideo } from '../support/sample-files';
import { button, enlargeLetters, press, pullDown, scrollUntil } from '../support/screen';
import { loseAnswers } from '../support/weak-line';

const { pupil, secondPupil: buyer, blankPupil, teacher: seller } = PEOPLE;
const LIST = '/#/order';
const SOLD = { path: LIST, storage: { currentOrderModel: 'sold' } };
const WAYBILL = 'SF1029384756';
const { price } = SKUS.notebook;

const tab = (page: Page, name: string) => page.getByRole('navigation').getByRole('button', { name });
const cards = (page: Page) => page.getByRole('article');
const newest = (page: Page) => cards(page).first();
const clipboard = (page: Page) => () => page.evaluate(() => navigator.clipboard.readText());
const usable = (server: LocalServer, person: { id: string }) => async () => (await walletOf(server, person)).usable;

/** Taps a tab and waits until it shows the newest order in this state. */
async function openTab(page: Page, name: string, state: string): Promise<void> {
  await tab(page, name).click();
  await expect(newest(page)).toContainText(state);
}

async function enterParcel(page: Page): Promise<void> {
  await page.locator('ion-select').click();
  await page.getByRole('radio', { name: '顺丰速运' }).click();
  await expect(page.locator('ion-select-popover')).toHaveCount(0);
  await page.getByPlaceholder('请填写运货单号').fill(WAYBILL);
}

test('an order is shipped, received and appraised', async ({ user, server }) => {
  test.slow();
  await paidOrder(server, buyer);
  const before = await walletOf(server, seller);
  const permissions = ['clipboard-read', 'camera', 'microphone'];
  const her = await user(buyer, { path: '/#/phone/mine', permissions });
  await press(her, '订单');
  await expect(tab(her, '待发货 1')).toHaveAttribute('aria-pressed', 'true');

  const him = await user(seller, { device: 'tablet', path: LIST, permissions });
  await press(him, '我卖');
  await him.reload();
  await expect(tab(him, '待发货 3')).toHaveAttribute('aria-pressed', 'true');
  await button(newest(him), '发货登记').click();
  await button(him, '填写登记').waitFor();
  await standStill(him);
  const entry = (await button(him, '填写登记').boundingBox())!;
  await press(him, '填写登记');
  const shipping = (await button(him, '确认发货').boundingBox())!;
  expect(shipping.y, 'out of a double tap’s reach').toBeGreaterThan(entry.y + entry.height);
  await expect.poll(clipboard(him)).toContain(HOME.receiptDetailAddress);
  await Promise.all([expectToast(him, '请确认运单号'), press(him, '确认发货')]);
  await enterParcel(him);
  await press(him, '确认发货');
  await expect(newest(him)).toContainText('待收货');
  for (const name of ['待发货 2', '待收货 3']) await expect(tab(him, name)).toBeVisible();

  await pullDown(her);
  await expect(her.getByText('暂无订单')).toBeVisible();
  await tab(her, '待收货 1').click();
  await press(her, '查看物流');
  await expect.poll(clipboard(her)).toBe(WAYBILL);
  await newest(her).getByText(GOODS.product.title).click();
  await expectRoute(her, '/order/detail');
  const detail = her.locator('order-detail');
  for (const text of [HOME.receiptDetailAddress, `顺丰速运 ${WAYBILL}`, SKUS.notebook.name, '余额'])
    await expect(detail).toContainText(text);
  await confirmed(detail, '确认收货');
  await expect(her.getByRole('heading', { name: '已完成' })).toBeVisible();
  await expect.poll(usable(server, seller)).toBeCloseTo(before.usable + price);

  const form = her.getByRole('dialog', { name: '发表评价' });
  await button(detail, '评价').click();
  await button(form, '4星').click();
  await form.getByLabel('评价内容').fill('纸很厚');
  await form.getByLabel('添加图片').setInputFiles('e2e/support/question.webp');
  await press(her, '裁剪');
  await expect(form.getByAltText('图片1')).toBeVisible();
  await form.getByLabel('添加视频').setInputFiles(await filmedVideo(her));
  // Twice, and while the video may still be on its way.
  await button(form, '提 交').evaluate((submit: HTMLElement) => [submit.click(), submit.click()]);
  await expect(form).toBeHidden();

  await button(detail, '评价').click();
  await expect(form.getByLabel('评价内容')).toHaveValue('纸很厚');
  await expect(button(form, '5星')).toHaveAttribute('aria-pressed', 'false');
  await expect(button(form, '播放视频')).toBeVisible();
  await enlargeLetters(her);
  await expect(button(form, '5星')).toBeInViewport({ ratio: 1 });
  await form.getByLabel('评价内容').fill('纸很厚，不透墨');
  await button(form, '提 交').click();
  await expect(form).toBeHidden();
  await button(detail, '再来一单').click();
  await expectRoute(her, '/goods-detail');
  await expect(her.getByText('纸很厚')).toHaveText(['纸很厚，不透墨']);
});

test('a refund crosses the shipment, is refused, withdrawn and at last agreed to', async ({ user, server }) => {
  test.slow();
  const before = await walletOf(server, buyer);
  await paidOrder(server, buyer);
  const her = await user(buyer, { device: 'tablet', path: LIST });
  const him = await user(seller, SOLD);
  await expect(newest(him)).toContainText('待发货');
  await expectOnline(server, seller);
  const apply = async () => {
    await confirmed(her, '申请退款');
    await expect(newest(her)).toContainText('退款-待处理');
    await expectRoute(him, '/chats');
    await expect(him.locator('phone-order')).toBeHidden();
    await him.goBack();
  };

  await apply();
  await button(newest(him), '发货登记').click();
  await press(him, '填写登记');
  await enterParcel(him);
  await Promise.all([expectToast(him, '退款-待处理'), press(him, '确认发货')]);
  await press(him, '关闭');
  await expect(newest(him)).toContainText('退款-待处理');
  await openTab(him, '退款/售后', '退款-待处理');
  await confirmed(newest(him), '退款操作', '拒绝退款');
  await expect(newest(him)).toContainText('退款-已拒绝');

  await openTab(her, '退款/售后', '退款-已拒绝');
  await Promise.all([expectToast(her, '订单还在进行中'), confirmed(her, '更多', '删除订单')]);
  await confirmed(her, '撤消退款');
  await apply();
  await openTab(him, '退款/售后', '退款-待处理');
  await confirmed(newest(him), '退款操作', '同意退款');
  await expect(newest(him)).toContainText('退款-已同意');
  await expect.poll(usable(server, buyer)).toBe(before.usable);

  await her.reload();
  await expect(newest(her)).toContainText('退款-已完成');
  await expect(her.locator('app-order-menu button')).toHaveText(['更多']);
  await confirmed(her, '更多', '删除订单');
  await expect(cards(her)).toHaveCount(0);
  await openTab(him, '退款/售后', '退款-已完成');
});

test('goods go back to the address that the seller names', async ({ user, server }) => {
  test.slow();
  const before = await walletOf(server, buyer);
  const id = await paidOrder(server, buyer);
  await server.ok(seller.id, 'POST /velko/mall/delivery', { id, waybillCode: 'YT1' });
  const her = await user(buyer, { path: LIST });
  await confirmed(her, '申请退货');
  await expect(newest(her)).toContainText('退货-待处理');

  const him = await user(seller, SOLD);
  await expect(newest(him)).toBeVisible();
  await openTab(him, '退款/售后', '退货-待处理');
  await button(newest(him), '退货操作').click();
  await press(him, '同意退货');
  await button(him.getByRole('dialog', { name: '确认退货地址' }), '选择').click();
  await expect(newest(him)).toContainText('退货-已同意');

  await openTab(her, '退款/售后', '退货-已同意');
  await confirmed(her, '退货寄回');
  await expect(her.getByRole('dialog', { name: '退货寄回' })).toContainText('清泰街120号');
  await enterParcel(her);
  await press(her, '确认发货');
  await expect(newest(her)).toContainText('退货-已寄回');

  await him.goto(`/#/order/detail?id=${id}&salesman=true`);
  const detail = him.locator('order-detail');
  await confirmed(detail, '确认收货');
  await expect(him.getByRole('heading', { name: '退货-已完成' })).toBeVisible();
  await expect.poll(usable(server, buyer)).toBe(before.usable);
  await confirmed(detail, '更多', '删除订单');
  await expect(detail).toHaveCount(0);
});

test('an order’s page follows its news, can be pulled, and shows a receipt whose answer is lost', async ({
  user,
  server,
}) => {
  const id = await paidOrder(server, buyer);
  const page = await user(buyer, { path: `/#/order/detail?id=${id}` });
  await expect(page.getByRole('heading', { name: '待发货' })).toBeVisible();
  await expectOnline(server, buyer);
  await server.ok(buyer.id, 'POST /velko/mall/applyRefund', { id });
  await pullDown(page);
  await expect(page.getByRole('heading', { name: '退款-待处理' })).toBeVisible();
  await server.ok(buyer.id, 'POST /velko/mall/cancelRefund', { id });
  await server.ok(seller.id, 'POST /velko/mall/delivery', { id, waybillCode: 'YT1' });
  await expect(page.getByRole('heading', { name: '待收货' })).toBeVisible();
  await loseAnswers(page, '**/mall/receipt', { times: 1 });
  await confirmed(page.locator('order-detail'), '确认收货');
  await expect(page.getByRole('heading', { name: '已完成' })).toBeVisible();
});

test('every tab pages, and a search filters both sides', async ({ user, server }) => {
  for (let count = 0; count < 11; count++) await placeOrder(server, pupil);
  const all = Object.keys(ORDERS).length + 11;
  const him = await user(seller, SOLD);

  await tab(him, '待付款 12').click();
  await scrollUntil(cards(him), 12);
  await tab(him, '全部').click();
  await scrollUntil(cards(him), all);

  await press(him, '搜索');
  const askedForBought = him.waitForRequest(
    (request) => /几何/.test(request.postData() ?? '') && !request.postDataJSON().salesman,
  );
  await him.getByPlaceholder('名称检索').fill('几何');
  await askedForBought;
  await expect(newest(him)).toContainText(GOODS.secondProduct.title);
  await expect(cards(him).filter({ hasText: GOODS.product.title })).toHaveCount(0);
  await press(him, '关闭搜索');
  await expect(newest(him)).toContainText(GOODS.product.title);
});

test('somebody without orders has an empty list and sees nothing of another’s', async ({ user }) => {
  const page = await user(blankPupil, { path: LIST });
  await expect(tab(page, '全部')).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByText('暂无订单')).toBeVisible();
  await page.goto(`/#/order/detail?id=${ORDERS.shipped.id}&salesman=true`);
  await expect(page.locator('order-detail').getByRole('button')).toHaveText([/重试/, '更多']);
  await expect(page.locator('order-detail')).not.toContainText(GOODS.product.title);
});
