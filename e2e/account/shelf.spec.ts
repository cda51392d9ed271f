/*
 * Follows a pupil's app shelf in two settings: in a browser, where apps can be chosen but not
 * opened, and in the shell, where a plugin with prepared answers installs, opens and removes them.
 * In the shell test the page's calls are recorded and compared, and the prepared app list is
 * changed by hand to play a finished installation. Two further tests cover a teacher's list of
 * askers and the study timer, which runs on a controlled clock.
 */
import type { Page } from '@playwright/test';
import { APPS, RES_LINKS } from '../../server/seeds/app-table';
import { WAITING_PUPIL } from '../../server/seeds/signing-table';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectToast, test, topModal } from '../support/fixtures';
import { button } from '../support/screen';
import { enterShell } from '../support/shell';

const { pupil, secondTeacher } = PEOPLE;
const { sums, words, listening } = APPS;

/**
 * The opacity of this image shows whether an app is installed: 0.5 when it is not, 1 once it is.
 */
const picture = (page: Page, name: string) => button(page, name).locator('img');
const slideTo = (page: Page, name: string) => page.getByRole('tab', { name }).click();
const tiles = (page: Page) => page.locator('app-shelf').getByRole('button');

async function removeApp(page: Page, name: string): Promise<void> {
  // Asks for a ticked box, so that the click cannot tick one that was off. The check at the end
  // drops this condition, because the box no longer meets it after the removal.
  await page.getByRole('checkbox', { name, checked: true }).click();
  await answerAlert(page, { header: '提醒', message: '您确认此操作吗？' }, '确认');
  await expect(page.getByRole('checkbox', { name })).not.toBeChecked();
}

test('in a browser a pupil opens a link, fills her shelf from the store and asks for an app', async ({ user }) => {
  const page = await user(pupil, { device: 'tablet' });
  // Answers the link locally, so no outside site is needed. The route is set on the context
  // because the link opens a new tab, which a route on the page alone would not cover.
  await page.context().route('https://example.com/**', (route) => route.fulfill({ body: 'sample' }));
  await slideTo(page, '学习资源');
  await button(page, '外接相机').click();
  await answerAlert(page, { message: '未发现外接摄像头!' }, '确认');
  // The wait for the new tab must begin before the click, or the event could pass unnoticed.
  const [tab] = await Promise.all([page.context().waitForEvent('page'), button(page, RES_LINKS.library.name).click()]);
  await expect(tab).toHaveURL(RES_LINKS.library.url);
  await tab.close();

  await slideTo(page, '我的应用');
  await button(page, '应用商店').click();
  const store = page.locator('app-store');
  await removeApp(page, sums.name);
  await button(page, '语言学习').click();
  await expect(store.getByRole('listitem')).toHaveText([words.name, listening.name]);
  await store.getByPlaceholder('名称检索').fill('听力');
  await expect(store.getByRole('listitem')).toHaveText([listening.name]);
  // The search has narrowed the store to one entry, so a plain checkbox locator is unambiguous
  // here.
  await store.getByRole('checkbox').click();
  await expect(store.getByRole('checkbox')).toBeChecked();

  await button(page, '【申请添加】').click();
  await button(page, '提交').click();
  // Sent without a name, the request is refused; the form stays open and can be completed.
  await answerAlert(page, { header: '错误' }, '确认');
  await page.getByLabel('APP名称').fill('成语词典');
  await button(page, '提交').click();
  await answerAlert(page, { message: '感谢您的反馈,审核结果将通过系统消息传达,敬请留意!' }, '确认');
  await expect(store.getByRole('dialog')).toBeHidden();

  await store.getByRole('button', { name: '关闭' }).click();
  // The removed app is gone, and the one just ticked stands at the end of the shelf.
  await expect(tiles(page)).toHaveText(['应用商店', words.name, listening.name]);
  await expect(button(page, listening.name)).toBeInViewport();
  await expect(picture(page, listening.name)).toHaveCSS('opacity', '0.5');
  await button(page, listening.name).click();
  await answerAlert(page, { message: '请在Zefo答疑App中安装或打开应用' }, '确认');
});

test('in the shell the shelf installs, opens and removes apps', async ({ user }) => {
  const storage = { requestPermissionsTips: 'yes' };
  // path null leaves the first navigation to the test, so that the shell is in place before the
  // app starts.
  const page = await user(pupil, { device: 'tablet', path: null, clock: true, storage });
  const apps = [
    { packageName: 'org.sample.calculator', name: '计算器', logo: '' },
    { packageName: 'org.sample.racing', name: '赛车', logo: '' },
  ];
  const shell = await enterShell(page, {
    DravelonPlugin: { loadApps: { apps }, installApp: {}, openApp: {}, uninstallApp: {} },
  });
  // Polls the recorded calls of one plugin method, since a call may reach the shell a little after
  // the click.
  const sent = (method: string) => expect.poll(() => shell.calls(`DravelonPlugin.${method}`));
  const { packageName, name, url } = sums;
  await page.goto('/');
  await slideTo(page, '我的应用');
  // The shell reports two apps, but only 计算器 gets a tile; 赛车 is left out.
  await expect(tiles(page)).toHaveText(['应用商店', name, words.name, '计算器']);

  await Promise.all([expectToast(page, '后台下载安装中,请稍候...'), button(page, name).click()]);
  // toMatchObject on an array also compares its length, so there must have been exactly one call
  // to install.
  await sent('installApp').toMatchObject([{ options: { packageName, fileName: name, url } }]);
  // From now on the shell lists the app as installed. The page learns of it only when it asks
  // again, which the minute added to the clock brings about.
  await shell.answer('DravelonPlugin.loadApps', { apps: [...apps, sums] });
  await page.clock.fastForward(60_000);
  await expect(picture(page, name)).toHaveCSS('opacity', '1');
  await button(page, name).click();
  await sent('openApp').toMatchObject([{ options: { packageName } }]);

  await button(page, '应用商店').click();
  await removeApp(page, name);
  await sent('uninstallApp').toMatchObject([{ options: { packageName } }]);
});

test('a teacher sees her askers, signs one and narrows them to a label', async ({ user, server }) => {
  // The pupil's page is opened only so that she counts as online in the teacher's list.
  await user(pupil);
  await expectOnline(server, pupil);
  const page = await user(secondTeacher, { device: 'tablet', path: '/#/pad/tea/askers' });
  const rows = page.locator('app-asker-rows .row');
  await expect(rows).toHaveText([/小满.*在线/]);
  await button(page, '待签(1)').click();
  await expect(rows).toHaveText([/唐小棠.*离线/]);
  await rows.click();
  await topModal(page).getByText('+ 签 约').click();
  await Promise.all([expectToast(page, '操作成功'), answerAlert(page, { message: '您确认通过签约吗？' }, '确认')]);
  await topModal(page).getByRole('button', { name: '关闭' }).click();
  await expect(button(page, '待签')).toBeVisible();
  await button(page, '已签').click();
  // Given as an array, the names must match the rows in number and order: the newly signed pupil
  // comes second.
  await expect(rows).toContainText([pupil.name, WAITING_PUPIL.name]);
  await button(page, '数学').click();
  // Neither asker belongs to 数学, while both belong to 英语, so the rows go from 2 to 0 and back to
  // 2.
  await expect(rows).toHaveCount(0);
  await button(page, '英语').first().click();
  await expect(rows).toHaveCount(2);
});

test('the study timer runs through its alarm into the break', async ({ visitor }) => {
  const page = await visitor({ device: 'tablet', path: '/#/workbench/widgets', clock: true });
  const face = page.locator('pomodoro .face');
  await face.click();
  await expect(face).toHaveText('任务时间25:00');
  // Stops the page's clock at a point an hour ahead. From there time moves only when the test
  // moves it, so the countdown starts from a known state.
  await page.clock.pauseAt(Date.now() + 3_600_000);
  await button(page, '开始').click();
  // Left without await on purpose: the wait has to be running before the clock reaches the alarm.
  const alarm = page.waitForResponse(/alarm\.wav/);
  // 25 minutes are 1,500,000 ms; the extra second carries the timer past its end.
  await page.clock.fastForward(1_501_000);
  expect((await alarm).ok()).toBe(true);
  // Lets the timers that follow the alarm run, so that the face can change to the break.
  await page.clock.runFor(100);
  await expect(face).toHaveText('休息时间5:00');
});
