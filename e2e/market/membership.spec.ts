/*
 * Tests the buying of membership plans: matching by label, paying, renewing, refunding and
 * deleting. The same scenarios run on a phone and on a tablet, which differ in address, button
 * names and some messages; a last test looks at large letters on the phone page. Plans come from
 * the search and purchases from the list of what was bought, and both are found by the same title.
 * Balances and purchases made elsewhere go through the server, so the page can be compared with
 * what is stored.
 */
import type { Locator, Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { FinanceOrder } from '@/records/finance';
import { PLANS } from '../../server/seeds/plan-table';
import { askButton, openAskSheet, walletOf } from '../support/asking';
import { PEOPLE, answerAlert, expect, expectToast, test } from '../support/fixtures';
import { acknowledge } from '../support/login';
import { payInSimulation } from '../support/payment';
import { button, enlargeLetters, press } from '../support/screen';

const TITLE = '初中理科畅问';

const plan = (page: Page) => page.locator('app-plan-card', { hasText: TITLE });
const purchases = (page: Page) => page.locator('app-purchase-card', { hasText: TITLE });
/**
 * The name only has to end in 数学 after a space, because the word before it changes: a subject
 * already covered is labelled 已购 on the phone.
 */
const maths = (page: Page) => page.locator('app-plan-search').getByRole('button', { name: / 数学$/ });
const tap = (card: Locator, name: string) => card.getByRole('button', { name }).click();
const payFromBalance = (page: Page) => answerAlert(page, { message: '您是否使用余额支付?' }, '确认');

for (const device of ['phone', 'tablet'] as const) {
  test.describe(`on a ${device}`, () => {
    const isPhone = device === 'phone';
    const address = isPhone ? '/#/membership' : '/#/pad/stu/membership';
    const showSearch = (page: Page) =>
      page.getByRole('button', { name: isPhone ? '检索' : '新购', exact: true }).click();

    // Expects the search to be open with maths free to choose. A disabled label, as after a
    // purchase, would stop the click.
    async function findPlan(page: Page): Promise<void> {
      await maths(page).click();
      await press(page, '开始匹配');
      await expect(plan(page)).toBeVisible();
    }

    test('a pupil buys a plan from her balance, renews it, and gets her money back', async ({ user, server }) => {
      // Triples the time limit, since one run covers purchase, renewal, two refunds and a
      // deletion.
      test.slow();
      const page = await user(PEOPLE.pupil, { device, path: '/#/balance' });
      const usable = async () => (await walletOf(server, PEOPLE.pupil)).usable;
      const before = await usable();
      await press(page, '我的套餐(1) 年卡 初中英语答疑套餐');
      await expect(page.locator('app-purchase-card')).toContainText(['高级 (2/3)']);
      await showSearch(page);
      // English is covered by the plan she already has, so it can't be chosen for a second one.
      await expect(page.getByRole('button', { name: isPhone ? '已购 英语' : '初中 英语' })).toBeDisabled();
      await press(page, '开始匹配');
      await acknowledge(page, '请至少选择一个场景标签');
      await findPlan(page);
      await expect(page.locator('app-plan-card', { hasText: '暑期' }).getByText('确认购买')).toHaveCount(0);
      await tap(plan(page), '确认购买');
      // No cycle has been picked yet, so there is no price to pay; 包月 is chosen after this.
      await acknowledge(page, '请选择一个套餐计划');
      await tap(plan(page), '包月');
      await tap(plan(page), '确认购买');
      await payFromBalance(page);
      await expect(purchases(page)).toHaveText([/已生效.*数学、物理/]);
      expect(await usable()).toBe(before - 60);
      await showSearch(page);
      // The new plan covers maths, so the label is locked and the plan is no longer offered.
      await expect(maths(page)).toBeDisabled();
      await expect(plan(page)).toHaveCount(0);

      await page.getByRole('button', { name: '已购', exact: true }).click();
      await tap(purchases(page), '续费');
      await answerAlert(page, { header: '续费确认' }, '确认');
      await payFromBalance(page);
      await expect(purchases(page)).toHaveText([/已生效/, /已生效 已续费/]);
      // Newest first: the top card is the renewal, the lower one the first purchase, now marked
      // 已续费. From each text the dates are taken in order, start before end.
      const [renewal, first] = (await purchases(page).allTextContents()).map((text) =>
        text.match(/\d{4}\.\d\d\.\d\d/g)!,
      );
      // The renewal begins on the day the first period ends, leaving neither a gap nor a lost
      // stretch.
      expect(renewal[0]).toBe(first[1]);

      // The first purchase is refunded before its renewal, 60 yuan each time. Together with the
      // two payments of 60 that leaves the balance where it began.
      for (const card of [purchases(page).last(), purchases(page).first()]) {
        await tap(card, '退费');
        await answerAlert(page, { header: '退费确认', message: '现在可退60元' }, '确认');
        await acknowledge(page, isPhone ? '退费至您余额中心成功,请查实！' : '退费成功');
        await expect(card).toContainText('已退款');
      }
      expect(await usable()).toBe(before);
      await tap(purchases(page).first(), '删除');
      await answerAlert(page, { message: '您确认删除吗?' }, '确认');
      await expect(purchases(page)).toHaveCount(1);
      await showSearch(page);
      // With both periods refunded, nothing covers maths any more and it can be chosen again.
      await expect(maths(page)).toBeEnabled();
    });

    test('a purchase that was broken off waits, and its order is paid later', async ({ user }) => {
      const page = await user(PEOPLE.pupilWithoutMoney, { device, path: `${address}?showType=1` });
      // Collects the answers to each purchase request. The listener belongs to the page and so
      // goes on working after the reload.
      const orders: unknown[] = [];
      page.on(
        'response',
        async (response) => response.url().endsWith('/member/buy') && orders.push(await response.json()),
      );
      const channelChoice = { message: '微信通道暂停,确认使用支付宝吗？' };
      await findPlan(page);
      await tap(plan(page), '包季');
      await tap(plan(page), '确认购买');
      // Neither answer completes the payment: the phone breaks off, the tablet picks the paused
      // channel. The order stays behind unpaid.
      await answerAlert(page, channelChoice, isPhone ? '取消' : '微信支付');

      await page.reload();
      await expect(purchases(page)).toHaveText([/待支付.*￥168/]);
      await tap(purchases(page), '支付');
      await answerAlert(page, channelChoice, '支付宝支付');
      await payInSimulation(page);
      await expect(purchases(page)).toHaveText([/已生效/]);
      // Exactly two answers, and both alike: paying later returned the waiting order instead of
      // making a second one.
      expect(orders).toEqual([orders[0], orders[0]]);

      if (!isPhone) return;
      await press(page, '返回');
      await openAskSheet(page);
      await expect(askButton(page)).toContainText('包月');
    });

    test('a purchase that was paid on another device asks for no more money', async ({ user, server }) => {
      // Acts for the pupil directly on the server, in the part of her other device.
      const act = <T>(route: string, body: object) => server.ok<T>(PEOPLE.pupil.id, `POST /velko/${route}`, body);
      const terms = { memId: PLANS.science.id, cycleType: 'm', renewFlag: '0' };
      const { data: order } = await act<Data<FinanceOrder>>('member/buy', terms);
      const page = await user(PEOPLE.pupil, { device, path: `${address}?showType=1` });
      // Has to be seen before the payment below, so that the page holds an outdated card when 支付
      // is tapped.
      await expect(purchases(page)).toContainText('待支付');
      await act('finance/balancePay', { orderId: order.id });
      await Promise.all([expectToast(page, '该套餐已生效，无需重复购买'), tap(purchases(page), '支付')]);
      await expect(purchases(page)).toContainText('已生效');
      await expect(button(purchases(page), '支付')).toHaveCount(0);
    });

    test('a pupil without labels follows one from here', async ({ user, server }) => {
      const page = await user(PEOPLE.blankPupil, { device, path: address });
      await expect(page.getByText('按钮，关注您感兴趣的标签')).toBeVisible();
      await expect(page.getByText('开始匹配')).toHaveCount(0);
      await press(page, '关注标签');
      const labels = page.locator(isPhone ? 'app-phone-stu-labels' : 'app-pad-stu-labels');
      await expect(labels).toBeVisible();
      // The label is added behind the page's back. After closing, the membership page has to read
      // the labels again, or `findPlan` would find no maths button.
      await server.ok(PEOPLE.blankPupil.id, 'POST /velko/userAsker', { labelCode: '101' });
      await tap(labels.locator('app-page-header'), isPhone ? '返回' : '关闭');
      await findPlan(page);
    });
  });
}

test('with large letters a purchase still shows what its renewal costs', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: '/#/membership?showType=1' });
  await enlargeLetters(page);
  // A ratio of 1 means that the whole amount is in view, not cut off at an edge.
  await expect(page.locator('app-purchase-card b')).toBeInViewport({ ratio: 1 });
});
