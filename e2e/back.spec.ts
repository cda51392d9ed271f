/*
 * Checks where "back" leads, whether it comes from the arrow, a swipe, the hardware key or the
 * browser, and with overlays, tabs and reloads in between. WAYS_BACK holds these ways under one
 * signature, so the same steps can be run with different ones. Tests build a stack of pages with
 * go, take a way back, and let expectPage confirm the address and wait for the transition to end.
 * That wait matters before a further press, which might otherwise meet two pages at once. Screens
 * are opened through the app's own workbench object inside the page.
 */
import type { Page } from '@playwright/test';
import type { PageName } from '@/services/core/page-link';
import { PEOPLE, answerAlert, expect, expectAlert, expectRoute, test, topModal } from './support/fixtures';
import { press } from './support/screen';
import { enterShell } from './support/shell';
import { holdRequests } from './support/weak-line';

/**
 * Sent as the user agent so that the app takes the browser for one that has a swipe of its own.
 */
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile Safari/604.1';

/**
 * Drags from 5 pixels off the left edge to 350, in ten moves, so that a gesture can follow the
 * finger. beforeRelease runs while the button is still down, which allows a look at the page
 * halfway.
 */
async function swipe(page: Page, beforeRelease?: () => Promise<void>): Promise<void> {
  await page.mouse.move(5, 400);
  await page.mouse.down();
  await page.mouse.move(350, 400, { steps: 10 });
  await beforeRelease?.();
  await page.mouse.up();
}

const WAYS_BACK = {
  arrow: (page: Page) => press(page, '返回'),
  swipe,
  // Dispatches the event by which Cordova reports the key. Like history.back below, it returns
  // before the page has changed, so callers wait with expectPage.
  key: (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton'))),
  browser: (page: Page) => page.evaluate(() => history.back()),
};

/** Waits for the address, and until the page has slid in and the one it replaces has gone. */
async function expectPage(page: Page, route: string): Promise<void> {
  await expectRoute(page, route);
  // Runs inside the browser and can use nothing from this module. Each outlet has to hold exactly
  // one page that is not hidden; during a transition there are two. The :scope selector counts
  // direct children, so pages of a nested outlet do not add to those of the outer one.
  const isAtRest = () =>
    [...document.querySelectorAll('ion-router-outlet')].every(
      (outlet) => outlet.querySelectorAll(':scope > .ion-page:not(.ion-page-hidden)').length === 1,
    ) && !document.querySelector('.ion-page-invisible, .waiting-bar');
  await page.waitForFunction(isAtRest);
}

/**
 * Opens the screens one above the other and lets each come to rest before the next. The expected
 * address is asked of the app, so a caller gives names alone.
 */
async function go(page: Page, ...screens: PageName[]): Promise<void> {
  for (const screen of screens) {
    await page.evaluate((screen) => workbench.links.go(screen), screen);
    await expectPage(page, await page.evaluate((screen) => workbench.links.address(screen), screen));
  }
}

async function chooseTab(page: Page, name: string, route: string): Promise<void> {
  await page.getByRole('tab', { name }).click();
  await expectPage(page, route);
}

for (const ways of [
  ['key', 'arrow', 'browser', 'swipe'],
  ['swipe', 'browser', 'arrow', 'key'],
  ['browser', 'browser', 'browser', 'arrow'],
] as const) {
  test(`${ways.join(', ')}: each ends on the page beneath`, async ({ user }) => {
    // Without a path nothing is loaded yet, so the script below can be in place before the app
    // starts.
    const page = await user(PEOPLE.pupil, { path: null });
    await enterShell(page);
    // The kit listens for the hardware key only in a hybrid app.
    await page.addInitScript(() => Object.assign(window, { cordova: {} }));
    await page.goto('/#/phone/mine');
    await expectPage(page, '/phone/mine');
    // Cordova would fire this once its device layer is up; here the test has to do it, before the
    // first use of the key.
    await page.evaluate(() => document.dispatchEvent(new Event('deviceready')));
    // Makes a stack of five pages with /phone/mine at the bottom, so the four ways each take off
    // one.
    await go(page, 'mineEdit', 'settings', 'agreement', 'privacy');

    for (const [step, beneath] of ['/agreement', '/settings', '/phone/mine/edit', '/phone/mine'].entries()) {
      // The index pairs a way with its target: in the first row step 0 presses the key on privacy
      // and has to end on /agreement.
      await WAYS_BACK[ways[step]](page);
      await expectPage(page, beneath);
    }
    // One more step leaves the app for the blank page the browser began with, so the four ways
    // back have left no entries of their own in the history.
    await page.goBack();
    await expect(page).toHaveURL('about:blank');
  });
}

for (const way of ['arrow', 'browser'] as const) {
  test(`after a look at another tab the ${way} still leads to the page beneath`, async ({ user }) => {
    const page = await user(PEOPLE.pupil, { path: '/#/phone/mine' });
    await chooseTab(page, '首页', '/phone/home');
    await go(page, 'referrals');
    await chooseTab(page, '我的', '/phone/mine');
    // The tab returns to the page it was left on, referrals, and not to its root.
    await chooseTab(page, '首页', '/phone/home/referrals');
    // /phone/mine was seen more recently, but /phone/home is what lies beneath in this tab. The
    // browser's next step then goes to /phone/mine, where the test began.
    await WAYS_BACK[way](page);
    await expectPage(page, '/phone/home');
    await WAYS_BACK.browser(page);
    await expectPage(page, '/phone/mine');
  });
}

test('"forward" brings a page back above the one that was beneath it', async ({ user }) => {
  const page = await user(PEOPLE.pupil);
  await expectPage(page, '/phone/home');
  await go(page, 'settings', 'agreement');
  await WAYS_BACK.arrow(page);
  await expectPage(page, '/settings');
  await page.goForward();
  // The page itself is looked for as well as the address, since the address could change without
  // the page being brought back.
  await expect(page.locator('app-agreement')).toBeVisible();
  await expectPage(page, '/agreement');
  // The arrow has to find /settings beneath again, as it did before the step forward.
  await WAYS_BACK.arrow(page);
  await expectPage(page, '/settings');
});

test('a browser with a swipe of its own leaves one page for one swipe', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { userAgent: IPHONE });
  await expectPage(page, '/phone/home');
  await go(page, 'settings', 'agreement');
  await swipe(page, async () => {
    // The app's own gesture would have uncovered the page beneath by now.
    await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))));
    // isVisible looks once and does not retry, which is why two frames are let pass first.
    expect(await page.locator('app-settings').isVisible()).toBe(false);
  });
  // Mouse moves do not set off a browser's own swipe, so this stands for it. Ending on /settings,
  // and not on /phone/home, shows that the drag above took no page off as well.
  await WAYS_BACK.browser(page);
  await expectPage(page, '/settings');
});

test('the browser closes overlays one by one, also on the first page, and what was typed stays', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { device: 'tablet' });
  await expectPage(page, '/pad/stu');
  // This is the first page, with no other beneath it in the app, so each step back has to be used
  // up by an overlay: first the alert, then the modal.
  await page.evaluate(() => void workbench.links.open('feedback'));
  const text = topModal(page).getByRole('textbox');
  await text.fill('写了一半');
  await page.evaluate(() => workbench.utils.showAlert('提示', '在上面'));
  const alert = await expectAlert(page, { message: '在上面' });

  await WAYS_BACK.browser(page);
  await expect(alert).toHaveCount(0);
  await expect(text).toHaveValue('写了一半');
  await WAYS_BACK.browser(page);
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(page.locator('app-pad')).toBeVisible();
});

test('a screen that is still on its way is called off, and the one beneath stays', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { device: 'tablet' });
  await expectPage(page, '/pad/stu');
  await page.evaluate(() => void workbench.links.open('feedback'));
  const text = topModal(page).getByRole('textbox');
  await text.fill('写了一半');

  // Holds back the code of the next screen, so that it stays on its way until the line is mended.
  const line = await holdRequests(page, '**/chunk-*.js');
  await page.evaluate(() => void workbench.links.open('agreement'));
  await expect(page.getByRole('progressbar', { name: '加载中' })).toBeVisible();
  await page.evaluate(() => {
    history.back();
    // history.back only schedules the step, so a listener added after it still hears the event.
    // Waiting for it makes sure that the call to go back has come before the code is let through.
    return new Promise((arrived) => addEventListener('popstate', arrived, { once: true }));
  });
  await line.mend();
  await expect(page.getByRole('progressbar', { name: '加载中' })).toHaveCount(0);
  // Just the feedback modal is left: the screen that was called off does not open although its
  // code has now arrived.
  await expect(page.locator('ion-modal')).toHaveCount(1);

  // This time it comes up just after the press.
  await page.evaluate(() => {
    // Goes back at the moment the overlay announces itself. Capturing on the document hears this
    // event from whichever element sends it, and once keeps it to this opening.
    document.addEventListener('willPresent', () => history.back(), { capture: true, once: true });
    void workbench.links.open('agreement');
  });
  // Seen first and gone afterwards, in this order; the second check alone would also pass if the
  // screen had not opened at all.
  await expect(page.locator('app-agreement')).toBeVisible();
  await expect(page.locator('app-agreement')).toHaveCount(0);
  await expect(page.locator('ion-modal')).toHaveCount(1);
  await expect(text).toHaveValue('写了一半');
});

for (const way of ['arrow', 'browser'] as const) {
  test(`after a reload the ${way} still leads to the pages beneath, one by one`, async ({ user }) => {
    const page = await user(PEOPLE.pupil, { path: '/#/phone/mine' });
    await expectPage(page, '/phone/mine');
    await go(page, 'settings', 'privacy');
    // The pages beneath are lost from memory with the reload, so the way back has to build them
    // anew from what was kept.
    await page.reload();
    for (const beneath of ['/settings', '/phone/mine']) {
      await WAYS_BACK[way](page);
      await expectPage(page, beneath);
    }
    // The reload and the steps after it have to leave the history as long as it was: one step
    // further is the blank page.
    await page.goBack();
    await expect(page).toHaveURL('about:blank');
  });
}

test('after a reload two taps on the arrow leave one page, and a page that opens meanwhile stays', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: '/#/phone/mine' });
  await expectPage(page, '/phone/mine');
  await go(page, 'settings', 'agreement', 'privacy');
  // Waits for the arrow alone, so the next step can come as early as a user could tap.
  const reload = async () => {
    await page.reload();
    await expect(page.getByRole('button', { name: '返回' })).toBeVisible();
  };
  await reload();
  // Both clicks happen within one call, with no time for the page to change between them. Two
  // steps would have ended on /settings.
  await page.getByRole('button', { name: '返回' }).evaluate((arrow: HTMLElement) => [arrow.click(), arrow.click()]);
  await expectPage(page, '/agreement');

  await reload();
  const line = await holdRequests(page, '**/chunk-*.js');
  await press(page, '返回');
  // The step back is now under way and stuck on a request, which is the moment at which another
  // page is to open.
  await line.met;
  // Not awaited yet: its own code may be held by the same line, and waiting before the line is
  // mended could then last forever.
  const opened = page.evaluate(() => workbench.links.go('feedback'));
  await line.mend();
  await opened;
  await expectPage(page, '/feedback');
  // The interrupted step back still counts: /agreement lies beneath the new page, and not privacy,
  // from which the arrow was pressed.
  await WAYS_BACK.arrow(page);
  await expectPage(page, '/agreement');
});

test('after a reload the arrow passes by what the page showed before', async ({ user }) => {
  const page = await user(PEOPLE.pupil);
  await expectPage(page, '/phone/home');
  // The same page is shown twice with a different question, so it has an entry for each. After the
  // reload one press has to pass over question 1 and reach the home page.
  for (const questionId of ['1', '2']) {
    await page.evaluate((questionId) => workbench.links.go('chat', { questionId }), questionId);
    await expectPage(page, '/chat');
  }
  await page.reload();
  await WAYS_BACK.arrow(page);
  await expectPage(page, '/phone/home');
});

test('after a reload the arrow leads to no login page that would end the login', async ({ visitor, server }) => {
  const page = await visitor({ storage: { isAgreeVelkoPrivacy: 'yes' } });
  await expectPage(page, '/login');
  await go(page, 'agreement');
  // As another tab does.
  const login = JSON.stringify(await server.login(PEOPLE.pupil.id));
  await page.evaluate((profile) => (localStorage['velko_storage_user'] = profile), login);
  await page.reload();
  // /login is what lies beneath, but the stored profile makes this a logged-in user, so the arrow
  // has to lead to the home page instead.
  await WAYS_BACK.arrow(page);
  await expectPage(page, '/phone/home');
});

test('an overlay that was closed, or lost in a reload, costs no press', async ({ user }) => {
  const page = await user(PEOPLE.pupil);
  const showAlert = async () => {
    await page.evaluate(() => workbench.utils.showAlert('提示', '在上面'));
    await expectAlert(page, { message: '在上面' });
  };
  await expectPage(page, '/phone/home');
  await go(page, 'settings');
  await showAlert();
  // Closing the alert and opening a page are started together, so the history has to cope with
  // both at the same time.
  await page.evaluate(() => Promise.all([workbench.utils.dismissAll(), workbench.links.go('privacy')]));
  await expectPage(page, '/privacy');
  await showAlert();
  await page.reload();
  await expectPage(page, '/privacy');

  // Two presses for two pages: neither the alert that was closed nor the one lost in the reload
  // may use one up.
  for (const beneath of ['/settings', '/phone/home']) {
    await WAYS_BACK.browser(page);
    await expectPage(page, beneath);
  }
});

test('a page that opens takes every modal away, and "back" leads to what lay beneath them', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { device: 'tablet' });
  await expectPage(page, '/pad/stu');
  await page.evaluate(() => void workbench.links.modal('settings'));
  await expect(topModal(page)).toContainText('我的设置');
  await page.evaluate(() => void workbench.links.modal('blacklist'));
  await expect(topModal(page)).toContainText('黑名单');
  await page.evaluate(() => workbench.utils.showAlert('提示', '还没读'));

  await go(page, 'agreement');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  // Unlike the modals, the alert stays above the new page until it is answered.
  await answerAlert(page, { header: '提示', message: '还没读' }, '确认');
  await expect(page.locator('app-agreement')).toBeVisible();
  // A single step reaches the workspace, so the two modals have left nothing behind that would
  // need a press.
  await WAYS_BACK.browser(page);
  await expectPage(page, '/pad/stu');
});

test('a dialog within a page closes like an overlay', async ({ visitor }) => {
  const page = await visitor({ storage: { isAgreeVelkoPrivacy: 'yes' } });
  await page.getByPlaceholder('登录手机号').fill(PEOPLE.pupil.id);
  await press(page, '获取验证码');
  await expect(page.getByRole('dialog')).toBeVisible();
  // The login page has to stay with the number that was typed; the step back takes away the dialog
  // and nothing else.
  await WAYS_BACK.browser(page);
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByPlaceholder('登录手机号')).toHaveValue(PEOPLE.pupil.id);
});

test('of two tabs that are tapped at once the last one stays', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: '/#/phone/channels' });
  await expectPage(page, '/phone/channels');
  // Both taps fall within one call, so the second comes before the first change of tab is done. It
  // asks for the tab that is being left, and has to win.
  await page.evaluate(() => {
    for (const tab of ['mine', 'channels']) document.querySelector<HTMLElement>(`ion-tab-button[tab=${tab}]`)?.click();
  });
  await expectPage(page, '/phone/channels');
  // The mark on the tab bar is checked too, as it could disagree with the page that is shown.
  await expect(page.locator('ion-tab-button.tab-selected')).toHaveText('频道');
});
