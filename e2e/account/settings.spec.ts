/*
 * Checks the settings page on a phone, and on a tablet the menu and the modals through which the
 * same settings are reached. The tests follow what depends on the stored mode: which entries are
 * offered, which workspace opens and what a switch of role writes back. Others make sure that a
 * logout leaves nothing for the next user of the tab, which expectNoTraceOf confirms over the page
 * text and localStorage. Both logout tests log the second person in on the same page, since a new
 * page would hide leftovers.
 */
import type { Page } from '@playwright/test';
import { PEOPLE, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { logInOnPage } from '../support/login';
import { buttonWith } from '../support/screen';
import { chooseInMenu } from '../support/tablet-menu';
import { manageLabels } from '../support/workspace';

/**
 * The inner key is the parameter of the function that runs in the browser; the outer one reaches
 * it only as the second argument of evaluate.
 */
const stored = (page: Page, key: string) => page.evaluate((key) => localStorage.getItem(key), key);

test.describe('on a phone', () => {
  test('the entries follow the mode and the account, and the switches are kept', async ({ user }) => {
    const asker = await user(PEOPLE.pupil, { path: '/#/settings' });
    await expect(buttonWith(asker, '绑定手机')).toContainText(PEOPLE.pupil.id);
    await expect(buttonWith(asker, '关联绑定')).toBeVisible();
    await expect(buttonWith(asker, '答主认证')).toHaveCount(0);
    await asker.getByText('关闭广告营销').click();
    // Storage may be written slightly after the click, so the value is polled. localStorage holds
    // strings, hence 'true' in quotes.
    await expect.poll(() => stored(asker, 'velko_setting_adPush')).toBe('true');
    await asker.reload();
    await expect(asker.getByRole('switch', { name: '关闭广告营销' })).toBeChecked();
    // Only the switch that was clicked may come back on; this one shows that the two are stored
    // apart.
    await expect(asker.getByRole('switch', { name: '关闭邮件推送' })).not.toBeChecked();
    await buttonWith(asker, 'Zefo列表').click();
    await expectRoute(asker, '/tea-signing');

    // The mode is put into storage before the page opens, so the answerer's entries have to show
    // from the start.
    const answerer = await user(PEOPLE.teacher, { path: '/#/settings', storage: { currentQuestionModel: 'answerer' } });
    await expect(buttonWith(answerer, '答主认证')).toBeVisible();
    await expect(buttonWith(answerer, '关联绑定')).toHaveCount(0);
    await buttonWith(answerer, '学生列表').click();
    await expectRoute(answerer, '/stu-signing');
  });

  test('only a page without a header gets the floating way back', async ({ user }) => {
    const page = await user(PEOPLE.pupil, { path: '/#/settings' });
    await expect(buttonWith(page, '绑定手机')).toBeVisible();
    await expect(page.locator('.go-back')).toHaveCount(0);
    // This page brings no header of its own, so the floating button is the way back; once used, it
    // must disappear again.
    await page.evaluate(() => workbench.links.go('agora'));
    await page.locator('.go-back').click();
    await expectRoute(page, '/settings');
    await expect(page.locator('.go-back')).toHaveCount(0);
  });

  test('the next user in the same tab finds nothing of the first', async ({ user, server }) => {
    const page = await user(PEOPLE.pupil);
    await page.getByRole('tab', { name: '我的' }).click();
    await expect(page.getByText(PEOPLE.pupil.name).first()).toBeVisible();
    await buttonWith(page, '设置').click();
    await buttonWith(page, '退出登录').click();
    await expectRoute(page, '/login');
    // Leaving must also end the login at the server: a request on the first pupil's behalf is now
    // answered with code 401.
    expect(await server.api(PEOPLE.pupil.id, 'GET /velko/userProfile/self')).toMatchObject({ code: 401 });

    await page.goBack();
    await expectRoute(page, '/login');
    // The history still holds the tabs of the first user, and going back must not bring them up
    // again.
    await expect(page.locator('ion-tabs')).toHaveCount(0);

    await logInOnPage(page, server, PEOPLE.secondPupil.id);
    await page.getByRole('tab', { name: '我的' }).click();
    await expect(page.getByText(PEOPLE.secondPupil.name).first()).toBeVisible();
    await buttonWith(page, '设置').click();
    // Waits for the second pupil's number before looking for traces, as that search reads the page
    // just once.
    await expect(buttonWith(page, '绑定手机')).toContainText(PEOPLE.secondPupil.id);
    await expectNoTraceOf(page, PEOPLE.pupil);
  });
});

test.describe('on a tablet', () => {
  const device = 'tablet';

  test('the menu lies over the workspace and switches the role both ways', async ({ user }) => {
    const page = await user(PEOPLE.pupil, { device });
    await buttonWith(page, '设置').click();
    await expect(buttonWith(page, '收费标准')).toBeVisible();
    // The modal's own wrapper is fully transparent, so that the workspace stays visible around the
    // menu.
    await expect(topModal(page).locator('.modal-wrapper')).toHaveCSS('background-color', 'rgba(0, 0, 0, 0)');
    // A point outside the menu; a click there must close it.
    await page.mouse.click(1000, 700);
    await expect(page.locator('ion-modal')).toHaveCount(0);

    await chooseInMenu(page, '答疑模式');
    await expectRoute(page, '/pad/tea');
    // The workspace of the former role must leave the document, not merely lie hidden under the
    // new one.
    await expect(page.locator('app-pad-stu-home')).toHaveCount(0);
    expect(await stored(page, 'currentQuestionModel')).toBe('answerer');

    // Starts again from the root address to show that the switched mode outlasts a new start and
    // decides which workspace opens.
    await page.goto('/');
    await expectRoute(page, '/pad/tea');
    await chooseInMenu(page, '提问模式');
    await expectRoute(page, '/pad/stu');
    expect(await stored(page, 'currentQuestionModel')).toBe('asker');
  });

  // The same steps run once per role; only the label screen that must open differs.
  for (const [person, labels] of [
    [PEOPLE.pupil, 'app-pad-stu-labels'],
    [PEOPLE.teacher, 'app-pad-tea-labels'],
  ] as const) {
    test(`the workspace of ${person.name} opens the notices and the labels of its role`, async ({ user }) => {
      const page = await user(person, { device });
      await buttonWith(page, '通知').click();
      await page.locator('pad-notice').getByRole('button', { name: '关闭' }).click();
      await manageLabels(page);
      await expect(topModal(page).locator(labels)).toBeVisible();
      await topModal(page).getByRole('button', { name: '关闭' }).click();
      await expect(page.locator('ion-modal')).toHaveCount(0);
    });
  }

  test('a refused role switch says so and stays', async ({ user }) => {
    const page = await user(PEOPLE.pupil, { device });
    // Answers the switch in place of the server. The HTTP status stays at 200, fulfill's default,
    // so the refusal lies only in the code of the body, and its msg must reach the toast.
    await page.route('**/updateKinds', (route) => route.fulfill({ json: { code: 500, msg: '暂时不能切换' } }));
    await Promise.all([expectToast(page, '暂时不能切换'), chooseInMenu(page, '答疑模式')]);
    await expectRoute(page, '/pad/stu');
  });

  test('pages open above the settings, or by route once the settings have closed', async ({ user }) => {
    const page = await user(PEOPLE.teacher, { device });
    await chooseInMenu(page, '我的设置');
    await expect(buttonWith(page, '答主认证')).toBeVisible();
    await buttonWith(page, '私隐政策').click();
    await expect(topModal(page).locator('ol > li')).toHaveCount(10);
    // The policy lies above the settings, which stay open beneath it.
    await expect(page.locator('ion-modal')).toHaveCount(2);
    await topModal(page).getByRole('button', { name: '关闭', exact: true }).click();

    await buttonWith(page, '问题反馈').click();
    await expectRoute(page, '/feedback');
    // Feedback is a route of its own, so here the settings have to close; a modal left open would
    // cover the page. The way back then leads to the workspace.
    await expect(page.locator('ion-modal')).toHaveCount(0);
    await buttonWith(page, '返回').click();
    await expectRoute(page, '/pad/tea');
  });

  // A logout from the menu ends at /login-pad, one from the settings at /login. The steps after
  // that are the same for both.
  for (const [place, login] of [
    ['menu', '/login-pad'],
    ['settings', '/login'],
  ]) {
    test(`after a logout in the ${place} the next user finds nothing of the first`, async ({ user, server }) => {
      const page = await user(PEOPLE.teacher, { device });
      await expectRoute(page, '/pad/tea');
      // A second entry in the history, so that "back" has a home to return to.
      await page.goto('/#/pad/tea?reload=true');
      await chooseInMenu(page, place === 'menu' ? '退出登录' : '我的设置');
      if (place === 'settings') await page.locator('app-settings').getByText('退出登录').click();
      await expectRoute(page, login);
      await expect(page.locator('ion-modal, app-pad')).toHaveCount(0);

      await page.goBack();
      // The entry behind is the workspace, which sends somebody without a login to /login-pad,
      // whichever login page came first.
      await expectRoute(page, '/login-pad');
      // Exactly one login page may exist, also when going back leads from one login address to the
      // other.
      await expect(page.locator('app-login')).toHaveCount(1);
      await expect(page.locator('app-pad')).toHaveCount(0);

      await logInOnPage(page, server, PEOPLE.secondPupil.id);
      await expectRoute(page, '/pad/stu');
      await chooseInMenu(page, '我的设置');
      await expect(buttonWith(page, '绑定手机')).toContainText(PEOPLE.secondPupil.id);
      await expect(buttonWith(page, '答主认证')).toHaveCount(0);
      await expectNoTraceOf(page, PEOPLE.teacher);
    });
  }
});

/** Neither on a page, also a covered one, nor in storage. */
async function expectNoTraceOf(page: Page, { id, name }: { id: string; name: string }): Promise<void> {
  // textContent includes text that is hidden or covered, which innerText would partly leave out.
  // It is read once and not retried, so callers must first wait for the new user's page.
  const everything = await page.evaluate(() => document.body.textContent + JSON.stringify(localStorage));
  // Id and name enter the pattern unescaped, which works as long as neither holds characters with
  // a meaning in regular expressions.
  expect(everything).not.toMatch(new RegExp(`${id}|${name}`));
}
