import type { Page } from '@playwright/test';
import { walletOf } from '../support/asking';
import { PEOPLE, answerAlert, expect, expectRoute, test } from '../support/fixtures';
import { acknowledge } from '../support/login';
import { payInSimulation } from '../support/payment';
import { press } from '../support/screen';
import { dropRequests, loseAnswers } from '../support/weak-line';

const doneMark = (page: Page) => page.getByRole('img', { name: '充值成功' });
const logRows = (page: Page) => page.locator('app-balance').getByRole('listitem');
const expectTotal = (page: Page, sum: string) => expect(page.getByText('总余额')).toHaveText(`总余额 ￥ ${sum}`);

for (const device of ['phone', 'tablet'] as const) {
  test.describe(`on a ${device}`, () => {
    const isPhone = device === 'phone';

    async function openWallet(page: Page): Promise<void> {
      await (isPhone ? page.getByRole('tab', { name: '我的' }).click() : press(page, '设置'));
      await press(page, isPhone ? '钱包' : '我的余额');
    }

    const leaveDeposit = (page: Page) =>
      page
        .locator('app-deposit')
        .getByRole('button', { name: isPhone ? '返回' : '关闭' })
        .click();

    test('a top-up brings money only when it is paid', async ({ user }) => {
      const page = await user(PEOPLE.pupilWithoutMoney, { device });
      await openWallet(page);
      await expectTotal(page, '0.00');
      await expect(page.getByRole('button', { name: '我的套餐' })).toContainText('暂未购买');
      await press(page, '充值');

      for (const [amount, message] of [
        ['100001', '您一次充值金额过大，建议多次按需充值'],
        ['', '请输入正确的充值金额'],
        ['0.001', '请输入正确的充值金额'],
      ]) {
        await page.getByLabel('充值金额').fill(amount);
        await press(page, '确认充值');
        await acknowledge(page, message);
      }

      await press(page, '100');
      await press(page, '确认充值');
      await payInSimulation(page, '放弃');
      await answerAlert(page, { header: '支付失败', message: '未查询到支付' }, '确认');
      await expect(doneMark(page)).toBeHidden();

      await press(page, '确认充值');
      await payInSimulation(page);
      await expect(doneMark(page)).toBeInViewport();
      await expect(page.getByRole('button', { name: '再次充值' })).toBeEnabled();
      await leaveDeposit(page);
      await expectTotal(page, '100.00');
      await expect(logRows(page)).toHaveText([/充值（模拟）.*100\.00/]);
      await expect(logRows(page).getByRole('img', { name: '收入' })).toBeVisible();
    });

    test('a code is polled until it is paid in another tab, or left', async ({ user }) => {
      const page = await user(PEOPLE.pupilWithoutMoney, { device, clock: true });
      await openWallet(page);
      await press(page, '充值');
      await page.getByText('扫码支付').click();
      await press(page, '确认充值');
      await expect(page.getByRole('img', { name: '付款二维码' })).toBeInViewport();
      await page.getByLabel('充值金额').fill('50');
      const opened = page.context().waitForEvent('page');
      await page.getByRole('link', { name: '模拟支付' }).click();
      const tab = await opened;
      await press(tab, '模拟付款');
      await expect(tab.getByRole('status')).toContainText('模拟付款成功');
      await tab.close();
      await expect(doneMark(page)).toBeVisible();
      await expect(page.getByText('已充值')).toHaveText('已充值 100.00 元');
      await expect(page.getByLabel('充值金额')).toHaveValue('50');

      const polled = page.waitForRequest('**/checkPay');
      await press(page, '再次充值');
      await polled;
      await leaveDeposit(page);
      await expect(page.locator('app-deposit')).toHaveCount(0);
      const requests: string[] = [];
      page.on('request', (request) => requests.push(request.url()));
      await page.clock.fastForward(4000);
      // Whatever the jump has set off is sent before this page's own request.
      const loaded = page.waitForResponse('**/loadUserBalance');
      await press(page, '提现');
      await loaded;
      expect(requests.filter((url) => url.endsWith('checkPay'))).toEqual([]);
    });

    test('a teacher cashes out, and reads his whole log', async ({ user }) => {
      const page = await user(PEOPLE.teacher, { device });
      await openWallet(page);
      // Of this, 207.70 are on the way from running orders and can't be cashed out.
      await expectTotal(page, '1494.20');
      await expect(logRows(page).first()).toContainText('佣金 3.00');
      await press(page, '提现');
      await expect(page.getByText('可提现:1286.50 元')).toBeVisible();
      await press(page, '一半');
      await page.getByLabel('提现账号').fill('chen@example.com');
      await page.getByLabel('账号确认').fill('cheng@example.com');
      await press(page, '申请提现');
      await acknowledge(page, '两次提现账号输入不一致!');
      await page.getByLabel('账号确认').fill('chen@example.com');
      await page.getByLabel('真实姓名').fill('陈明');
      await press(page, '申请提现');
      await acknowledge(page, '提现成功,支付宝将收0.6%手续费，实际金额以到账为准！');
      await expect(page.locator('app-cashout')).toHaveCount(0);
      await expectTotal(page, '850.95');
      await expect(logRows(page).first()).toContainText('提现（模拟）');
      await expect(async () => {
        await page.locator('app-balance app-list-end').evaluate((end) => end.scrollIntoView());
        await expect(logRows(page).last()).toContainText('期初余额', { timeout: 500 });
      }).toPass();

      await press(page, '提现');
      await expect(page.getByLabel('账号确认')).toHaveValue('chen@example.com');
      await page.getByLabel('提现金额').fill('9999');
      await press(page, '申请提现');
      await acknowledge(page, '提现成功');
      await expectTotal(page, '207.70');
    });
  });
}

test('by its address the top-up shows its notice as text, and leads back only into the app', async ({ user }) => {
  const address = (backUrl: string) =>
    `/#/balance/deposit?${new URLSearchParams({ backUrl, tips: '<b>余额不足</b>' })}`;
  const page = await user(PEOPLE.pupil, { device: 'tablet', path: address('/settings') });
  await expect(page.getByText('<b>余额不足</b>')).toBeVisible();
  await press(page, '确认充值');
  await payInSimulation(page);
  await press(page, '返回');
  await expectRoute(page, /^\/settings\?modifyFlag=yes$/);

  const misled = await user(PEOPLE.pupil, { device: 'tablet', path: address('//example.com/settings') });
  await press(misled, '返回');
  await expectRoute(misled, '/pad/stu');
});

test('a top-up that is confirmed back in the wallet shows there', async ({ user }) => {
  const page = await user(PEOPLE.pupilWithoutMoney, { path: '/#/balance' });
  await press(page, '充值');
  const reloaded = page.waitForResponse('**/loadUserBalance');
  await page.route('**/dev/pay/*', async (route) => {
    if (route.request().method() === 'POST') await reloaded;
    await route.continue();
  });
  await press(page, '确认充值');
  await press(page, '模拟付款');
  await press(page, '返回');
  await expectTotal(page, '0.00');
  await answerAlert(page, { message: '支付过程是否顺利?' }, '支付成功');
  await expectTotal(page, '100.00');
});

for (const [again, happen, left] of [
  ['after 4 minutes is the same one', (page: Page) => page.clock.fastForward('04:00'), 986.5],
  ['after an hour is the same one', (page: Page) => page.clock.fastForward('01:00:00'), 986.5],
  ['on a form that was left and opened anew is another', openAnew, 686.5],
] as const)
  test(`a cash-out whose answer was lost and that is wanted again ${again}`, async ({ user, server }) => {
    const { teacher } = PEOPLE;
    const page = await user(teacher, { path: '/#/balance', clock: true });
    await press(page, '提现');
    await expect(page.getByText('可提现')).toHaveText('可提现:1286.50 元');
    await loseAnswers(page, '**/finance/cashout', { times: 1 });
    await fillCashout(page, '300');
    await dropRequests(page, '**/finance/loadUserBalance', { times: 1 });
    await press(page, '申请提现');
    await acknowledge(page, '未受理再重试');

    await happen(page);
    await press(page, '申请提现');
    await acknowledge(page, '提现成功');
    expect((await walletOf(server, teacher)).usable).toBe(left);
  });

async function fillCashout(page: Page, amount: string): Promise<void> {
  await page.getByLabel('提现金额').fill(amount);
  for (const label of ['提现账号', '账号确认', '真实姓名']) await page.getByLabel(label).fill('chen@example.com');
}

async function openAnew(page: Page): Promise<void> {
  await press(page, '返回');
  await expect(page.locator('app-cashout')).toHaveCount(0);
  await press(page, '提现');
  await expect(page.getByText('可提现')).toHaveText('可提现:986.50 元');
  await fillCashout(page, '300');
}
