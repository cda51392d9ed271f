/*
 * Takes the three forms that use a text message code, namely registration, password reset and the
 * binding of a number, through their refusals and then to success, on phone and tablet. Each form
 * needs the sum in the picture solved before a code is sent, and the test fetches that code from
 * the server by phone number. Order matters within a test: the refused attempts come first and the
 * form is kept, so the later success also shows that a refusal does not block it. After a binding,
 * the stored login tells which account the page now belongs to.
 */
import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { UserProfileInfo } from '@/records/user';
import { PEOPLE, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { acknowledge, solveCaptcha } from '../support/login';
import { press } from '../support/screen';
import { dropRequests } from '../support/weak-line';

const FREE_NUMBER = '13912345678';
/**
 * The same number as FREE_NUMBER, with country code, blanks between and a blank at the end. The
 * code is later looked up under the bare number, so the form has to strip all of that.
 */
const PASTED_NUMBER = '+86 139 1234 5678 ';
const CAPTCHA = '**/captchaImage';

/**
 * Exact, because a placeholder such as 验证码 is also part of longer ones.
 */
const type = (page: Page, placeholder: string, text: string) =>
  page.getByPlaceholder(placeholder, { exact: true }).fill(text);
/**
 * Fails if nothing is stored, since JSON.parse cannot read undefined; a lost login therefore
 * cannot go unnoticed.
 */
const storedLogin = (page: Page) => page.evaluate(() => JSON.parse(localStorage['velko_storage_user']));

for (const device of ['phone', 'tablet'] as const) {
  const login = device === 'phone' ? '/login' : '/login-pad';

  test.describe(device, () => {
    test('registration is refused with an unknown referral code, and works with a known one', async ({
      visitor,
      server,
    }) => {
      const page = await visitor({ device, path: null });
      // The first picture fails to load, so the form must be able to fetch another one by 换一张.
      await dropRequests(page, CAPTCHA, { times: 1 });
      await page.goto(`/#${login}/reg?referralCode=12345`);
      await press(page, '换一张');
      // Pressed on an empty form: the missing name is reported before anything else is asked for.
      await press(page, '获取验证码');
      await expectToast(page, '请输入正确的姓名[大于或等二两个中文]');
      await type(page, '请输入真实姓名', '李雷');
      await type(page, '请输入手机号码', PASTED_NUMBER);
      await solveCaptcha(page, server, '获取验证码');
      await type(page, '请输入您收到的验证码', await server.smsCode(FREE_NUMBER));
      await type(page, '点击输入', 'secret-1');
      await type(page, '请再次确认密码', 'secret-1');
      await page.getByRole('button', { name: '显示密码' }).first().click();
      // The button of the first password field must uncover the second field as well.
      await expect(page.getByPlaceholder('请再次确认密码')).toHaveAttribute('type', 'text');
      await press(page, '提交注册');
      // The code 12345 was never typed; it comes from the address, and the form has sent it along.
      await acknowledge(page, '推荐码不存在');

      await type(page, '输入推荐码(选填)', PEOPLE.pupil.id);
      // Looks at the request itself to see that the typed code has replaced the one from the
      // address.
      const [request] = await Promise.all([page.waitForRequest('**/velko/login/reg'), press(page, '提交注册')]);
      expect(request.postDataJSON()).toMatchObject({ referralCode: PEOPLE.pupil.id });
      await acknowledge(page, '注册成功');
      // Nothing lies beneath this page, so it stays where it is after success. The last test of
      // the file shows the other case.
      await expectRoute(page, `${login}/reg`);
      // The new account is found under the bare number, which confirms how the pasted one was
      // stored.
      const { data } = await server.ok<Data<UserProfileInfo>>(FREE_NUMBER, 'GET /velko/userProfile/self');
      expect(data.name).toBe('李雷');
    });

    test('a reset is refused with a wrong code, and sets the password with the right one', async ({ user, server }) => {
      const { id } = PEOPLE.pupil;
      const page = await user(PEOPLE.pupil, { device, path: null });
      await dropRequests(page, CAPTCHA, { times: 1 });
      await page.goto(`/#${login}/forget`);
      await press(page, '换一张');
      await press(page, '获取验证码');
      await acknowledge(page, '请填写正确的登录手机号');
      // Typed with a blank after the third digit; the code is nevertheless looked up under the
      // plain id.
      await type(page, '请输入手机号码', `${id.slice(0, 3)} ${id.slice(3)}`);
      await type(page, '算式结果', '99');
      // Enter must do the same as the button for the code, here with a wrong sum.
      await page.keyboard.press('Enter');
      await acknowledge(page, '算式结果不正确');
      await solveCaptcha(page, server, '获取验证码');
      // Code and repeated password are both wrong at first. The passwords are compared before the
      // code is judged, so their message comes first.
      await type(page, '验证码', '0');
      await type(page, '点击输入', 'fresh-secret');
      await press(page, '确认修改');
      await expectToast(page, '两次密码输入不一致');
      await type(page, '请再次确认密码', 'fresh-secret');
      await press(page, '确认修改');
      await expectToast(page, '验证码不正确');

      await type(page, '验证码', await server.smsCode(id));
      await page.keyboard.press('Enter');
      await acknowledge(page, '密码重置成功');
      const passwords = { userPwd: 'fresh-secret', userPwd2: 'another', userPwd3: 'another' };
      const { token } = await server.loginAgain(id);
      // Changes the password once more, away from the page and with the token of a new login. The
      // password set in the form goes along as userPwd, and code 200 shows that the server accepts
      // it.
      expect(await server.send('POST /velko/user/changePwd', passwords, token)).toMatchObject({ code: 200 });
      // A new password ends the logins of before, this page's too.
      await page.goto('/');
      await expectRoute(page, /^\/login(-pad)?$/);
    });

    test('binding in a dialog is refused with a wrong code; a free number becomes the id', async ({ user, server }) => {
      const tips = '为及时答疑派单(短信+AI电话),请绑定手机号';
      const page = await user(PEOPLE.teacher, { device });
      await expectRoute(page, device === 'phone' ? '/phone/home' : '/pad/tea');
      // The data goes in as an argument because the function runs in the browser; its tips must
      // then show in the dialog.
      await page.evaluate((data) => void workbench.links.modal('bindingMobile', data, 'autoscreen-modal'), { tips });
      await expect(topModal(page).getByText(tips)).toBeVisible();
      await press(page, '提交绑定');
      await acknowledge(page, '请填写正确的手机号');
      await type(page, '请输入手机号', PASTED_NUMBER);
      await press(page, '获取验证码');
      // The number passes in its pasted form, so the next thing missing is the sum.
      await expectToast(page, '请输入图形算术值');
      await solveCaptcha(page, server, '获取验证码');
      await type(page, '请输入短信验证码', '0');
      await press(page, '提交绑定');
      await expectToast(page, '验证码不正确');
      // A refused binding must leave the stored login as it was.
      expect(await storedLogin(page)).toMatchObject({ userId: PEOPLE.teacher.id });

      await type(page, '请输入短信验证码', await server.smsCode(FREE_NUMBER));
      await press(page, '提交绑定');
      await expectToast(page, '绑定成功');
      // The number becomes the user id while the name stays: the account is the same under a new
      // id.
      expect(await storedLogin(page)).toMatchObject({ userId: FREE_NUMBER, userName: PEOPLE.teacher.name });
      await topModal(page).getByRole('button', { name: '关闭' }).click();
      await expect(page.locator('app-binding-mobile')).toHaveCount(0);
    });

    test('binding a taken number logs in there', async ({ user, server }) => {
      const [from, to] = [PEOPLE.blankPupil, PEOPLE.pupilWithoutMoney];
      const page = await user(from, { device, path: '/#/binding-mobile' });
      await expect(page.getByText('绑定手机可用于微信授权登录后与手机号合并账户余额')).toBeVisible();
      await type(page, '请输入手机号', to.id);
      await solveCaptcha(page, server, '获取验证码');

      const picture = page.getByAltText('算式图片');
      const firstPicture = await picture.getAttribute('src');
      // A click on the picture fetches a new one. The countdown for the next code must go on
      // regardless, which the timer text below shows.
      await picture.click();
      await expect(picture).not.toHaveAttribute('src', firstPicture!);
      await expect(page.getByRole('timer')).toHaveText(/^\(\d+\)$/);

      await type(page, '请输入短信验证码', await server.smsCode(to.id));
      await press(page, '提交绑定');
      await expectToast(page, '绑定成功');
      // Here the name changes along with the id: the page now belongs to the account that already
      // had the number.
      expect(await storedLogin(page)).toMatchObject({ userId: to.id, userName: to.name });
    });
  });
}

test('a registration that lies above another page goes back to it', async ({ visitor, server }) => {
  const page = await visitor({ path: '/#/agreement' });
  await expect(page.getByText('用户协议').first()).toBeVisible();
  // Number and name are handed to the form, so only the sum, the code and the passwords remain to
  // be filled in.
  await page.evaluate((userId) => workbench.links.go('reg', { userId, userName: '李雷' }), FREE_NUMBER);
  await solveCaptcha(page, server, '获取验证码');
  await type(page, '请输入您收到的验证码', await server.smsCode(FREE_NUMBER));
  await type(page, '点击输入', 'secret-1');
  await type(page, '请再次确认密码', 'secret-1');
  await press(page, '提交注册');
  await acknowledge(page, '注册成功');
  // The registration was opened from the agreement, so success leads back there instead of staying
  // on the form.
  await expectRoute(page, '/agreement');
});
