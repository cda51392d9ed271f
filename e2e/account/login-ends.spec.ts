/*
 * Checks how a login ends or passes to somebody else: by a logout, a refused token, a fault at the
 * start, or something done in another tab. Pages of one browser context share localStorage, where
 * velko_storage_user holds the login as JSON, so a second page can renew, replace or end what the
 * first one relies on. The tests change that entry through the app or by writing it directly, then
 * follow the route on which each page ends. Calls through workbench make a page send a request at
 * a chosen moment.
 */
import type { Page } from '@playwright/test';
import { PEOPLE, expect, expectAlert, expectRoute, expectToast, test } from '../support/fixtures';
import { logInOnPage } from '../support/login';
import { press } from '../support/screen';
import { holdRequests } from '../support/weak-line';

const { pupil, secondPupil } = PEOPLE;
/**
 * Fails if there is no entry, since undefined is no JSON. A result of null therefore means that
 * the entry is still there with an empty token.
 */
const storedToken = (page: Page) => page.evaluate(() => JSON.parse(localStorage['velko_storage_user']).token);

test('a refusal on the login page leaves its button alive', async ({ visitor }) => {
  const page = await visitor({ storage: { isAgreeVelkoPrivacy: 'yes' } });
  await page.getByPlaceholder('登录手机号').fill(pupil.id);
  await page.getByPlaceholder('短信验证码').fill('1');
  await page.getByLabel('已同意').check();
  // Only the first attempt meets this refusal; the next one goes through to the server.
  await page.route('**/login/mobile', (route) => route.fulfill({ json: { code: 401 } }), { times: 1 });
  // The wait has to begin together with the press, or a quick answer could pass before anybody
  // listens.
  await Promise.all([page.waitForResponse('**/login/mobile'), press(page, '登录')]);
  // The button may still be busy with the refused attempt, so click and alert are tried together
  // until both succeed. The short timeouts keep one fruitless try from using up the time of the
  // test.
  await expect(async () => {
    await page.getByRole('button', { name: '登录', exact: true }).click({ timeout: 1000 });
    await page.locator('ion-alert').waitFor({ timeout: 3000 });
  }).toPass();
  // The complaint about the code comes from the second attempt, as the first was answered without
  // a message.
  await expectAlert(page, { message: /验证码/ });
});

test('a tab goes on with the login that its user has renewed in another one', async ({ user, server }) => {
  const page = await user(pupil);
  await expect(page.getByRole('article')).toHaveCount(10);
  const other = await page.context().newPage();
  await other.goto('/#/settings');
  await press(other, '退出登录');
  await logInOnPage(other, server, pupil.id);
  await expectRoute(other, '/phone/home');

  // The first tab has not been loaded again, and its former token ended with the logout. The
  // message of success shows that its request went out with the renewed login.
  await page.evaluate(() => workbench.users.getMySpreadCode().subscribe(({ msg }) => workbench.utils.showToast(msg)));
  await expectToast(page, '操作成功');
  await page.reload();
  await expectRoute(page, '/phone/home');
});

test('a tab whose token is refused starts again with the login that another tab has stored', async ({
  user,
  server,
}) => {
  const page = await user(pupil);
  // A request of the home that was still on its way would be refused before the newer login is stored.
  await expect(page.getByRole('article')).toHaveCount(10);
  // Ends the tab's token at the server alone, so the page learns of it only by its next request.
  await server.ok(pupil.id, 'POST /logout');
  const newer = await server.login(secondPupil.id);
  // The page may load again before the call inside it has returned, so the wait for the load
  // starts first.
  await Promise.all([
    page.waitForEvent('load'),
    page.evaluate((login) => {
      // A storage event goes to the other tabs and not to the one that writes. The page therefore
      // gets no word of the newer login and has to find it when its request is refused.
      localStorage['velko_storage_user'] = JSON.stringify(login);
      workbench.users.getMySpreadCode().subscribe();
    }, newer),
  ]);
  await expectRoute(page, '/phone/home');
  expect(await storedToken(page)).toBe(newer.token);
});

test('a tab starts again as the account that another tab has logged in', async ({ user, server }) => {
  const page = await user(pupil, { path: '/#/phone/mine' });
  await expect(page.getByText(pupil.name, { exact: true })).toBeVisible();
  const other = await page.context().newPage();
  // An app there would go on as the former account, and store that again with its next answer.
  await other.goto('/assets/img/avatar_w.svg');
  const login = JSON.stringify(await server.login(secondPupil.id));
  // Here the write comes from another tab, so the storage event does reach the page, which has to
  // load again without sending a request first.
  await Promise.all([
    page.waitForEvent('load'),
    other.evaluate((profile) => (localStorage['velko_storage_user'] = profile), login),
  ]);
  await page.getByRole('tab', { name: '我的' }).click();
  await expect(page.getByText(secondPupil.name, { exact: true })).toBeVisible();
});

for (const address of ['/login-pad', '/login-pad/reg']) {
  // Both addresses must end the login, and each is left in its own way: the registration by its
  // button, the login page by opening the app afresh. Neither way may lead back into the former
  // account.
  test(`whoever opens ${address} on a family's tablet ends the login that it holds, in every tab`, async ({ user }) => {
    const page = await user(pupil, { device: 'tablet' });
    await expect(page.locator('app-pad')).toBeVisible();
    const other = await page.context().newPage();
    await other.goto(`/#${address}`);
    await expect(other.getByPlaceholder(/手机号/)).toBeVisible();
    if (address.endsWith('reg')) await press(other, '返回');
    else await other.goto('/');
    await expectRoute(other, '/login');

    // The first tab is made to send a request, so that it notices the end of the login. The void
    // keeps the subscription from being handed back to the test.
    await page.evaluate(() => void workbench.users.getMySpreadCode().subscribe());
    await expectRoute(page, '/login');
  });
}

test('a login page goes on as the user who logs in beside it, while a form waits for its writer', async ({
  visitor,
  server,
}) => {
  const page = await visitor({ storage: { isAgreeVelkoPrivacy: 'yes' } });
  // Waits for the login page to stand, so that it is already open when the login is made beside
  // it.
  await expectRoute(page, '/login');
  const form = await page.context().newPage();
  await form.goto('/#/login/reg');
  const name = form.getByPlaceholder('请输入真实姓名');
  await name.fill('李雷');
  const other = await page.context().newPage();
  await other.goto('/');
  await logInOnPage(other, server, pupil.id);

  await expectRoute(page, '/phone/home');
  await page.reload();
  await expectRoute(page, '/phone/home');
  // The form has seen the same login being stored, yet it must neither leave its route nor lose
  // what was typed.
  await expect(name).toHaveValue('李雷');
  // Leaving the form is the moment at which the new login counts, so 返回 leads to the home and not
  // to a login page.
  await press(form, '返回');
  await expectRoute(form, '/phone/home');
});

test('whoever sets a new password finishes that, though another account is logged in beside it', async ({
  user,
  server,
}) => {
  const page = await user(pupil, { path: '/#/login/forget' });
  const number = page.getByPlaceholder('请输入手机号码');
  await number.fill(pupil.id);
  const other = await page.context().newPage();
  await other.goto('/#/login');
  await logInOnPage(other, server, secondPupil.id);
  await expectRoute(other, '/phone/home');
  // The number is still there, so the page was not loaded again when the second account was
  // stored.
  await expect(number).toHaveValue(pupil.id);

  await press(page, '返回');
  await expectRoute(page, '/phone/home');
  await page.getByRole('tab', { name: '我的' }).click();
  // After the form is left, the tab belongs to the account stored last and not to the one it was
  // opened with.
  await expect(page.getByText(secondPupil.name, { exact: true })).toBeVisible();
});

test('a login page sets out for the home once, whatever the other tab stores meanwhile', async ({
  visitor,
  server,
}) => {
  const page = await visitor({ storage: { isAgreeVelkoPrivacy: 'yes' } });
  await expectRoute(page, '/login');
  const other = await page.context().newPage();
  await other.goto('/assets/img/avatar_w.svg');
  const store = (key: string, value: string) =>
    other.evaluate(([key, value]) => (localStorage[key] = value), [key, value]);
  let refreshes = 0;
  // Adds 1 for each request whose address ends in /refreshToken and 0 for others. It listens from
  // before the login is stored, so no request escapes the count.
  page.on('request', (sent) => (refreshes += Number(sent.url().endsWith('/refreshToken'))));
  // Holding the refresh keeps the page between seeing the login and reaching the home, which is
  // the time in which a second start could happen.
  const line = await holdRequests(page, '**/refreshToken');
  await store('velko_storage_user', JSON.stringify(await server.login(pupil.id)));
  await line.met;
  // The title tells the test that the second storage event has arrived. Without that sign the line
  // could be mended too early, and the count would prove nothing.
  await page.evaluate(() => addEventListener('storage', ({ key }) => (document.title = String(key))));
  await store('velko_tea_state', '3');
  await expect(page).toHaveTitle('velko_tea_state');
  await line.mend();
  await expectRoute(page, '/phone/home');
  expect(refreshes).toBe(1);
});

test('a registration that is loaded again ends no login that another tab has made since', async ({
  visitor,
  server,
}) => {
  const page = await visitor({ path: '/#/login/reg' });
  await expect(page.getByAltText('算式图片')).toBeVisible();
  const login = JSON.stringify(await server.login(pupil.id));
  // Written from the page itself, which gets no storage event for it. The registration thus stays
  // open until the reload, where it has to respect the login it finds.
  await page.evaluate((profile) => (localStorage['velko_storage_user'] = profile), login);
  await page.reload();
  await expectRoute(page, '/phone/home');
});

for (const device of ['phone', 'tablet'] as const) {
  test(`a fault of the server at the start costs nobody the login on a ${device}`, async ({ user }) => {
    // With path null the test opens the address itself, after the route is set, so that even the
    // first refresh fails.
    const page = await user(pupil, { device, path: null });
    // The fault stands in the body, as code 500, while the HTTP status stays 200. It says nothing
    // about the token, so the login must be kept.
    await page.route('**/refreshToken', (route) => route.fulfill({ json: { code: 500, msg: '服务器出错了' } }));
    await page.goto('/#/phone/mine');
    await expect(page.getByPlaceholder('登录手机号')).toBeVisible();
    await page.reload();
    await expect(page.getByPlaceholder('登录手机号')).toBeVisible();
    await page.unroute('**/refreshToken');
    await page.reload();
    // Nobody has logged in again, so reaching the home proves that the stored login outlived two
    // failed starts.
    await expectRoute(page, device === 'phone' ? '/phone/home' : '/pad/stu');
  });
}

// The first address may be read without a login and stays open; the second needs one and gives way
// to the login page.
for (const [start, end] of [
  ['/privacy', '/privacy'],
  ['/chats/notice', '/login'],
]) {
  test(`an expired token is dropped at ${start}, which ends at ${end}`, async ({ visitor }) => {
    const page = await visitor({ path: null, storage: { velko_storage_user: '{"token":"old","userId":"1"}' } });
    // The refresh is refused first, and a page that waits for an answer of its own must not wait for ever.
    await holdRequests(page, '**/loadNoticePage*');
    await page.goto(`/#${start}`);
    await expect.poll(() => storedToken(page)).toBeNull();
    await expectRoute(page, end);
  });
}

test('a logout silences the player and takes the recording with it', async ({ user }) => {
  const page = await user(pupil, { permissions: ['microphone'] });
  await expectRoute(page, '/phone/home');
  const sound = await page.evaluateHandle(async () => {
    // Made before Audio is replaced, so this is a real player, which the test can go on watching.
    const audio = new Audio();
    Object.assign(window, {
      // A constructor that returns an object hands out that object, so each new Audio in the app
      // gives the one element held here. An arrow function could not be called with new. The loop
      // keeps the sound from ending by itself, so a pause can only come from outside.
      Audio: function (src: string) {
        return Object.assign(audio, { src, loop: true });
      },
    });
    workbench.media.playMedia('/apk/ling.mp3');
    // Awaited, so that the recording has begun before the logout is asked to end it.
    await workbench.media.startReocrd();
    workbench.users.logoutProc();
    return audio;
  });
  await expect.poll(() => sound.evaluate(({ paused }) => paused && !workbench.media.isRecording())).toBe(true);
  // An upload after the logout finds no recording to send and answers with url null.
  expect(await page.evaluate(() => workbench.answerOf(workbench.media.uploadRecord()))).toMatchObject({ url: null });
});
