import type { Page } from '@playwright/test';
import { GOODS } from '../../server/seeds/goods-table';
import { PLANS } from '../../server/seeds/plan-table';
import { PEOPLE, answerAlert, expect, test } from '../support/fixtures';
import { button, buttonWith, press } from '../support/screen';
import { enterShell } from '../support/shell';

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile/15E148';

async function chooseAlipay(page: Page): Promise<void> {
  await answerAlert(page, { header: '余额支付确认' }, '微信或支付宝');
  await answerAlert(page, { header: '支付确认' }, '支付宝支付');
}

/** Each screen that pays: its address, the way to its button, and from there to Alipay. */
const SCREENS = [
  { path: '/#/balance/deposit', pay: '确认充值' },
  { path: `/#/goods-detail?id=${GOODS.product.id}`, open: '直接购买', pay: /^立即支付/, choose: chooseAlipay },
  { path: '/#/membership?showType=1', pay: '支付', choose: chooseAlipay },
];

test('on an iPhone whose Alipay never answers, every payment can be checked by hand and tried again', async ({
  user,
  server,
}) => {
  await server.ok(PEOPLE.pupil.id, 'POST /velko/member/buy', {
    memId: PLANS.science.id,
    cycleType: 'm',
    renewFlag: '0',
  });
  const page = await user(PEOPLE.pupil, { path: null, userAgent: IPHONE });
  await enterShell(page, { AlipayPlugin: { pay: {} } });
  // An order text of Alipay's own, which no simulation takes.
  const json = { code: 200, data: { orderUrl: 'app_id=1' } };
  await page.route('**/alipayUnifiedOrder', (route) => route.fulfill({ json }));
  for (const { path, open, pay, choose } of SCREENS) {
    await page.goto('about:blank');
    await page.goto(path);
    if (open) await press(page, open);
    await expect(buttonWith(page, pay)).toBeEnabled();
    await page.evaluate(() => {
      Object.assign(Reflect.get(window, 'Capacitor'), { nativePromise: () => new Promise(() => undefined) });
    });
    await buttonWith(page, pay).click();
    await choose?.(page);
    await press(page, '查询到账');
    await answerAlert(page, { header: '支付失败', message: '未查询到支付' }, '确认');
    await expect(button(page, '查询到账')).toHaveCount(0);
    await expect(buttonWith(page, pay)).toBeEnabled();
  }
});
