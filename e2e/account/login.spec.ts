/*
 * Walks through logging in on both devices, from the consent and the sum to the home, and through
 * what the browser's history, a reload or a shared link may do to it. Tests that have no interest
 * in the consent start with AGREED in the storage. Where the body of the login request matters,
 * the wait for it starts together with the login. Many steps follow on from the state the step
 * before has left, so their order can't be changed freely.
 */
import type { Page } from '@playwright/test';
import { PEOPLE, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { acknowledge, logInOnPage, solveCaptcha } from '../support/login';
import { press } from '../support/screen';
import { loseAnswers } from '../support/weak-line';

const NEWCOMER = '13912345678';
const AGREED = { isAgreeVelkoPrivacy: 'yes' };
/**
 * Both roles share one home on the phone, while on the tablet each has its own.
 */
const HOMES = {
  phone: { pupil: '/phone/home', teacher: '/phone/home' },
  tablet: { pupil: '/pad/stu', teacher: '/pad/tea' },
};

/** Waits until the former pages have gone and only this one is left. */
const settled = (page: Page, route: string) =>
  expectRoute(page, route).then(() =>
    expect(page.locator('#main-content > :not(slot)')).toHaveClass([/^(?!.*invisible).*ion-page/]),
  );
/**
 * Has to be called before or together with the login, as it sees only requests sent from then on.
 */
const loginRequest = (page: Page) => page.waitForRequest('**/velko/login/mobile');

for (const device of ['phone', 'tablet'] as const) {
  test.describe(device, () => {
    test('a newcomer agrees, solves the sum, logs in and lands on the guide', async ({ visitor, server }) => {
      const page = await visitor({ device });
      await expect(page.getByRole('dialog', { name: '服务协议与隐私政策' })).toBeVisible();
      await press(page, '同意');
      await expect(page.getByRole('heading', { name: '要答疑 找Zefo' })).toBeVisible();
      await press(page, '登录');
      await acknowledge(page, '请检查阅读并同意《用户协议》及《隐私政策》');
      await page.getByLabel('已同意').check();
      await press(page, '登录');
      await acknowledge(page, '请填写正确的登录手机号');
      // The country code and the blanks have to be dropped: the server is later asked for the code
      // of 13912345678.
      await page.getByPlaceholder('登录手机号').fill('+86 139 1234 5678');
      await press(page, '登录');
      await acknowledge(page, '请填写验证码');

      await press(page, '获取验证码');
      await press(page, '发送验证码');
      await expectToast(page, '请输入算式结果');
      const picture = page.getByAltText('算式图片');
      // Kept to show that a wrong result brings a new picture as well as an empty field.
      const firstPicture = await picture.getAttribute('src');
      await page.getByPlaceholder('算式结果').fill('99');
      await press(page, '发送验证码');
      await acknowledge(page, '算式结果不正确');
      await expect(picture).not.toHaveAttribute('src', firstPicture!);
      await expect(page.getByPlaceholder('算式结果')).toHaveValue('');
      await solveCaptcha(page, server, '发送验证码');

      const code = page.getByPlaceholder('短信验证码');
      await expect(code).toBeFocused();
      await code.fill('0000');
      await press(page, '登录');
      await acknowledge(page, '验证码不正确');
      const sent = await server.smsCode(NEWCOMER);
      await code.fill(sent);
      // Loses the answer to one login. The user sees a failed request, and the same code has to
      // work when it is entered again.
      await loseAnswers(page, '**/login/mobile', { times: 1 });
      await code.press('Enter');
      await acknowledge(page, '请求失败');
      await code.clear();
      await code.fill(sent);
      await code.press('Enter');
      await expectRoute(page, '/guide');
    });

    test('a reload goes straight home, and "back" leaves the app without ending the login', async ({
      visitor,
      server,
    }) => {
      const page = await visitor({ device, storage: AGREED });
      await logInOnPage(page, server, PEOPLE.teacher.id);
      await expectRoute(page, HOMES[device].teacher);
      await page.reload();
      // During a change of pages the old one may still be in the document, so the route alone
      // would not show that the home has taken over.
      await settled(page, HOMES[device].teacher);

      await page.goBack();
      // The blank page lies directly before the home, so the login page has left no entry of its
      // own in the history. Opening the app again then shows that the login is still held.
      await expect(page).toHaveURL('about:blank');
      await page.goto('/');
      await expectRoute(page, HOMES[device].teacher);
    });

    test('an expired login leads to the login page and back home', async ({ user, server }) => {
      const page = await user(PEOPLE.pupil, { device });
      await expectRoute(page, HOMES[device].pupil);
      // Puts a page above the home, so that the home remains as an entry to which "back" can
      // return after the login has ended.
      await page.evaluate(() => workbench.links.go('privacy'));
      await server.ok(PEOPLE.pupil.id, 'POST /logout');
      await page.evaluate(() => void workbench.users.getMySpreadCode().subscribe());
      await settled(page, '/login');

      // The home is still in the browser's history.
      await page.goBack();
      // The home finds no login and sends the visitor on, on the tablet to a login route other
      // than the one reached by the refused request.
      await settled(page, device === 'phone' ? '/login' : '/login-pad');
      await logInOnPage(page, server, PEOPLE.pupil.id);
      await expectRoute(page, HOMES[device].pupil);
    });

    test('the code of a shared link survives a look at the agreement and the registration', async ({
      visitor,
      server,
    }) => {
      const page = await visitor({ device, path: '/velko/reg?spreadCode=K7M2QX' });
      await page.getByRole('dialog').getByRole('link', { name: '《用户协议》' }).click();
      await expectRoute(page, '/agreement');
      // The consent box would cover the very agreement it links to, so it has to give way there
      // and return after "back".
      await expect(page.getByText('服务协议与隐私政策')).toBeHidden();
      await page.goBack();
      await press(page, '同意');
      // Changing the hash moves within the running app. It loads nothing again, and the new
      // address no longer carries the code.
      await page.evaluate(() => (location.hash = '/login/reg'));
      await settled(page, '/login/reg');
      await press(page, '返回');
      await settled(page, '/login');

      const [request] = await Promise.all([loginRequest(page), logInOnPage(page, server, NEWCOMER)]);
      // The code comes from the link opened at the start. The link named no tenant, so that field
      // is sent empty and not left out.
      expect(request.postDataJSON()).toMatchObject({ mobile: NEWCOMER, spreadCode: 'K7M2QX', tenantId: '' });
      await expectRoute(page, '/guide');
    });
  });
}

test('the route’s own code and tenant win over those of a shared link', async ({ visitor, server }) => {
  // The part before the hash belongs to the shared link, the part after it to the route. Both name
  // a code, LINK and ROUTE, and the request must carry the second.
  const page = await visitor({ path: '/?bywho=LINK#/login?spreadCode=ROUTE&tenantId=7', storage: AGREED });
  const [request] = await Promise.all([loginRequest(page), logInOnPage(page, server, NEWCOMER)]);
  expect(request.postDataJSON()).toMatchObject({ spreadCode: 'ROUTE', tenantId: '7' });
});

test('a return address that is no route ends at the home', async ({ visitor, server }) => {
  const page = await visitor({ path: '/index.html#/phone/home', storage: AGREED });
  await logInOnPage(page, server, PEOPLE.pupil.id);
  await expectRoute(page, '/phone/home');
});

test('the consent box returns until it is agreed to', async ({ visitor }) => {
  const page = await visitor();
  // A refusal closes the box but isn't remembered, so the box is there again after the reload.
  await press(page, '拒绝');
  await expect(page.getByRole('dialog')).toBeHidden();
  await page.reload();
  await press(page, '同意');
  await page.reload();
  // Agreeing in the box doesn't tick the field of the form. This check also waits for the login
  // page, without which the absence of the box would prove nothing.
  await expect(page.getByLabel('已同意')).not.toBeChecked();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('"back" to an older login page in the history keeps the login', async ({ visitor, server }) => {
  const page = await visitor({ storage: { isAgreeVelkoPrivacy: 'yes' } });
  await expectRoute(page, '/login');
  await page.goto('/#/login-pad');
  // The tablet's address brings a second login page into the history, and still only one may be on
  // show.
  await expect(page.locator('app-login')).toHaveCount(1);
  await page.reload();
  await logInOnPage(page, server, PEOPLE.pupil.id);
  await expectRoute(page, '/phone/home');
  await page.getByRole('tab', { name: '我的' }).click();
  await expectRoute(page, '/phone/mine');

  // Steps past the home to the login page opened at first. That page has to send the user home
  // again and must not end the login on being entered.
  await page.evaluate(() => history.go(-2));

  await expectRoute(page, '/phone/home');
  expect(await page.evaluate(() => workbench.globalData.logined)).toBe(true);
});
