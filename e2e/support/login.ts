import { expect, type Page } from '@playwright/test';
import type { LocalServer } from './local-server';
import { answerAlert, expectRoute, press } from './screen';

/** Waits for the alert "提示" with this message and closes it. */
export const acknowledge = (page: Page, message: string) => answerAlert(page, { header: '提示', message }, '确认');

/** Types the result of the sum that the page shows, and sends it with this button. */
export async function solveCaptcha(page: Page, server: LocalServer, button: string): Promise<void> {
  await expect(page.getByAltText('算式图片')).toBeVisible();
  const { captcha } = await server.inbox();
  await page.getByRole('textbox', { name: '算式结果' }).fill(captcha[captcha.length - 1].answer);
  await press(page, button);
  await expect(page.getByRole('timer')).toBeVisible();
}

/** Logs in on the login page as a person would, once its consent box is out of the way. */
export async function logInOnPage(page: Page, server: LocalServer, mobile: string): Promise<void> {
  await page.getByPlaceholder('登录手机号').fill(mobile);
  await press(page, '获取验证码');
  await solveCaptcha(page, server, '发送验证码');
  await page.getByLabel('已同意').check();
  await page.getByPlaceholder('短信验证码').fill(await server.smsCode(mobile));
  await press(page, '登录');
}

/** Logs out and lets this person log in on the same device, without a reload. */
export async function changeUser(
  page: Page,
  server: LocalServer,
  { id }: { id: string },
  home = '/phone/home',
): Promise<void> {
  await page.evaluate(() => workbench.links.go('settings'));
  await press(page, '退出登录');
  await logInOnPage(page, server, id);
  await expectRoute(page, home);
}
