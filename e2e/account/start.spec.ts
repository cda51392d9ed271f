/*
 * Covers how the app starts and what it does when login, server or line fail it. The first tables
 * tie device, person and stored login to the page that must open. The later tests disturb chosen
 * requests, by dropping, holding or losing their answers, and mostly mend the line again to see
 * the app recover. Where messages must appear without a network, ready is called first, because
 * their code could no longer be fetched afterwards.
 */
import type { Page } from '@playwright/test';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { press } from '../support/screen';
import { dropRequests, holdRequests, loseAnswers } from '../support/weak-line';

const STORED_PROFILE = 'velko_storage_user';

/** One ordinary request, whose refusal is shown as pages show it. */
function request(page: Page): Promise<void> {
  // The braces matter: nothing is returned, so evaluate ends without waiting for the answer.
  // Callers can then move the clock or await the toast themselves.
  return page.evaluate(() => {
    workbench.users.getMySpreadCode().subscribe(({ msg }) => workbench.utils.showToast(msg));
  });
}

/** The texts of the toasts and the other overlays can be shown without the network from here on. */
async function ready(page: Page, route: string): Promise<void> {
  await expectRoute(page, route);
  // The inner await makes evaluate wait until the kit is there, while void drops its result, which
  // might not be transferable to the test.
  await page.evaluate(async () => void (await workbench.overlays.loadKit()));
}

for (const [device, person, home] of [
  ['phone', PEOPLE.pupil, '/phone/home'],
  ['phone', PEOPLE.teacher, '/phone/home'],
  ['tablet', PEOPLE.pupil, '/pad/stu'],
  ['tablet', PEOPLE.teacher, '/pad/tea'],
  ['tablet', { id: '13900000000', name: 'a new number' }, '/guide'],
] as const) {
  test(`"/" leads ${person.name} on a ${device} to ${home}`, async ({ user }) => {
    await expectRoute(await user(person, { device }), home);
  });
}

for (const [device, path, stored, route] of [
  ['phone', '/', '', '/login'],
  ['tablet', '/', '', '/login'],
  ['tablet', '/#/pad/tea', '', '/login-pad'],
  ['phone', '/#/no-such-page', '', '/login'],
  ['phone', '/#/phone/mine', '{"token":"ab', '/login'],
  ['tablet', '/', '{"token":"forged","userId":"13800000001"}', '/login'],
] as const) {
  test(`a ${device} at ${path} that has stored '${stored}' ends at ${route}`, async ({ visitor }) => {
    await expectRoute(await visitor({ device, path, storage: { [STORED_PROFILE]: stored } }), route);
  });
}

test('a reload refreshes the token once; tabs and unknown addresses cause no more', async ({ user }) => {
  // Opened without a path so that the listener is in place before the first load; otherwise the
  // refresh to be counted could be missed.
  const page = await user(PEOPLE.pupil, { path: null });
  let refreshes = 0;
  // Number turns the comparison into 1 or 0, so only refresh requests raise the count.
  page.on('request', (sent) => (refreshes += Number(sent.url().endsWith('/refreshToken'))));
  await page.goto('/#/phone/home');
  await page.getByRole('tab', { name: '问答' }).click();
  await expectRoute(page, '/phone/questions');

  // An unknown address is turned down with false and leaves the current page alone.
  expect(await page.evaluate(() => workbench.links.goRoot('/no-such-page'))).toBe(false);
  await expectRoute(page, '/phone/questions');
  expect(refreshes).toBe(1);
});

test('an expired login leads from inside a modal to the login page, with nothing on top', async ({ user, server }) => {
  const page = await user(PEOPLE.pupil, { device: 'tablet' });
  await ready(page, '/pad/stu');
  // Piles a modal, an alert and a loading indicator on the page, so that the expired login has
  // several kinds of overlay to clear.
  await page.evaluate(() => {
    void workbench.links.open('agreement');
    workbench.utils.showAlert('提示', '<b>不是粗体</b>');
    workbench.utils.showLoading('努力加载中...', 60);
  });
  await expect(topModal(page)).toBeVisible();
  await expect(page.getByText('<b>不是粗体</b>')).toBeVisible();

  // Ends the login at the server behind the page's back. The page finds out only through its next
  // request.
  await server.ok(PEOPLE.pupil.id, 'POST /logout');
  await request(page);

  await expectRoute(page, '/login');
  await expect(page.locator('ion-modal, ion-alert, ion-loading, ion-toast, app-pad')).toHaveCount(0);
});

test('a stopped server, a silent one and a lost network each have their message', async ({ user, server }) => {
  // With a controlled clock the time limit further down need not be waited for in real time.
  const page = await user(PEOPLE.pupil, { clock: true });
  await ready(page, '/phone/home');

  await server.kill();
  // The server is gone, so the connection fails at once. In the next step the request is held
  // instead, with neither answer nor error, and only the time limit can end it.
  await request(page);
  await expectToast(page, '请求失败，请检查网络是否正常连接！');

  await holdRequests(page, '**/prod-api/**');
  await request(page);
  // Takes the page's timers through 8 seconds, within which the limit for an answer must fall due.
  await page.clock.runFor(8000);
  await expectToast(page, '访问超时，请检查网络是否正常连接！');

  // Going offline brings its message without any request being made.
  await Promise.all([expectToast(page, '哎呀，网络断开了...'), page.context().setOffline(true)]);
});

test('a loading indicator never outlives its dismissal or the next message', async ({ user }) => {
  const page = await user(PEOPLE.pupil);
  await ready(page, '/phone/home');
  // All three calls run in one go, before an indicator has had time to appear. The dismissal must
  // therefore also catch one that is still on its way.
  await page.evaluate(() => {
    workbench.utils.showLoading('第一个', 600);
    workbench.utils.showLoading('第二个', 600);
    workbench.utils.dismissLoading();
  });
  // The dismissal takes the second indicator and leaves the first, which then gives way to the
  // toast.
  await expect(page.locator('ion-loading')).toHaveText(['第一个']);
  await page.evaluate(() => workbench.utils.showToast('好了'));
  await expect(page.locator('ion-loading')).toHaveCount(0);
});

for (const way of ['the offered reload', 'the next tap']) {
  test(`code that could not be fetched is told, and comes with ${way}`, async ({ user }) => {
    const page = await user(PEOPLE.pupil);
    await ready(page, '/phone/home');
    const offer = page.getByRole('alert').filter({ hasText: '未能加载' });
    const ownPage = page.getByRole('tab', { name: '我的' });

    // Drops the requests for code that is loaded on demand, so the tap on the tab cannot bring its
    // page.
    const line = await dropRequests(page, '**/chunk-*.js');
    await ownPage.click();
    await expect(offer).toBeVisible();

    await line.mend();
    if (way === 'the offered reload')
      await Promise.all([page.waitForEvent('load'), offer.getByRole('button', { name: '重新加载' }).click()]);
    // After the reload this is the first tap on a fresh page. In the other case the same page must
    // fetch the code again, although the first attempt failed.
    await ownPage.click();
    await expectRoute(page, '/phone/mine');
    await expect(offer).toBeHidden();
  });
}

test('the app does not start in a frame within itself', async ({ user }) => {
  const page = await user(PEOPLE.pupil);
  await ready(page, '/phone/home');
  // Puts the app into a frame of its own page; there it must show only the refusal.
  await page.evaluate(() => document.body.append(Object.assign(document.createElement('iframe'), { src: '/#/login' })));
  await expect(page.frameLocator('iframe').locator('body')).toHaveText('无法在此处打开');
  // The reload drops the added frame, and the app outside must start as usual.
  await page.reload();
  await expect(page.getByRole('tab', { name: '我的' })).toBeVisible();
});

test('the logo stays until the first page shows', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: null });
  const logo = page.getByRole('img', { name: 'Zefo答疑' });
  // The start waits for the token refresh, so holding that request keeps the app in the state
  // where only the logo shows.
  const line = await holdRequests(page, '**/refreshToken');
  await Promise.all([page.waitForRequest('**/refreshToken'), page.goto('/')]);
  await expect(logo).toBeVisible();
  await line.mend();
  await expect(page.getByRole('tab', { name: '我的' })).toBeVisible();
  await expect(logo).toHaveCount(0);
});

for (const device of ['phone', 'tablet'] as const) {
  test(`a ${device} whose line is silent at the start keeps its login, and opens the page once it is back`, async ({
    user,
  }) => {
    const page = await user(PEOPLE.teacher, { device, path: null });
    const line = await loseAnswers(page, '**/refreshToken');
    const route = device === 'phone' ? '/phone/questions' : '/pad/tea';
    // The address names the page to be reached at the end. Arriving there and not at a login page
    // shows that the login was kept.
    await page.goto(`/#${route}`);
    await expect(page.getByText('等待网络连接...')).toBeVisible();
    await expect(page.getByRole('img', { name: 'Zefo答疑' })).toBeVisible();
    // Retries while answers are still being lost; the line is mended only afterwards, and the page
    // must then open.
    await press(page, '重试');
    await line.mend();
    await expectRoute(page, route);
    await expect(page.getByText('等待网络连接...')).toHaveCount(0);
  });
}

test('a page without a guard gets its pushes also if the first answers were lost', async ({ user, server }) => {
  const page = await user(PEOPLE.teacher, { path: null });
  // Only the first two answers are lost. The page must try again by itself, since nobody presses a
  // button here, and come online for its pushes.
  await loseAnswers(page, '**/refreshToken', { times: 2 });
  await page.goto('/#/balance');
  await expectOnline(server, PEOPLE.teacher);
  await expectRoute(page, '/balance');
});

for (const way of ['go', 'modal'] as const) {
  test(`a screen whose code is slow to come shows progress (${way})`, async ({ user }) => {
    const page = await user(PEOPLE.pupil);
    await ready(page, '/phone/home');
    const line = await holdRequests(page, '**/chunk-*.js');
    // The cast gives the call a single signature for both methods; at run time way still picks go
    // or modal.
    await page.evaluate((way) => void workbench.links[way as 'go']('feedback'), way);
    await expect(page.getByRole('progressbar', { name: '加载中' })).toBeVisible();
    await line.mend();
    await expect(page.getByText('问题反馈')).toBeVisible();
    await expect(page.getByRole('progressbar', { name: '加载中' })).toHaveCount(0);
  });
}

test('screen readers get the page back when two overlays close at once', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: '/#/settings' });
  const heading = page.getByRole('heading', { name: '我的设置' });
  await expect(heading).toBeVisible();
  await page.evaluate(() => ['一', '二'].forEach((message) => workbench.utils.showAlert('提示', message)));
  // Alerts marked overlay-hidden are left out, so both must really be showing before they are
  // closed together.
  await expect(page.locator('ion-alert:not(.overlay-hidden)')).toHaveCount(2);
  await page.evaluate(() => workbench.utils.dismissAll());
  // getByRole passes over content hidden from screen readers. Finding the heading again proves
  // that the page is no longer marked as hidden, which a look at its mere visibility would not.
  await expect(heading).toBeVisible();
});
