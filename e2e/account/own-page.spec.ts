/*
 * Covers the user's own page and the form that edits it: the switch for publishing, saving, the
 * checks of name and description, and the way back. Failing lines are made with dropRequests, and
 * mend lets the requests through again, which separates what the app shows from its own memory
 * from what it has to load. A saved profile is checked on the page and also at the server, as its
 * owner and as somebody else.
 */
import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { UserProfileInfo } from '@/records/user';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { button } from '../support/screen';
import { dropRequests } from '../support/weak-line';

const { pupil, teacher } = PEOPLE;
const MINE = { path: '/#/phone/mine' };
const PROFILE_REQUEST = '**/velko/userProfile/self';
const NO_NETWORK = '请求失败，请检查网络是否正常连接！';

/**
 * Sets the file and waits until the preview no longer shows a seeded picture. Reading the address
 * sooner would give the old one. The result is the new address, with which the page and the server
 * are compared later.
 */
async function choosePicture(page: Page, field: string, file: string, preview: string): Promise<string> {
  const picture = page.locator(`app-mine-edit ${preview}`);
  await page.getByLabel(field).setInputFiles(`server/seeds/pictures/${file}`);
  await expect(picture).not.toHaveAttribute('src', /seed/);
  return (await picture.getAttribute('src')) ?? '';
}

test('the publish button follows the switch between 问 and 答, which outlives a reload', async ({ user }) => {
  const page = await user(pupil, MINE);
  // Opens the sheet, compares its title and closes it again, so that the next call starts from the
  // same page with no modal left over.
  const expectPublishing = async (title: string) => {
    await page.getByLabel('发布', { exact: true }).click();
    await expect(topModal(page).locator('.page-header').getByText(title)).toBeVisible();
    await topModal(page).getByRole('button', { name: '关闭' }).click();
    await expect(page.locator('ion-modal')).toHaveCount(0);
    await expectRoute(page, '/phone/mine');
  };

  await expectPublishing('实时答疑');
  await page.getByRole('switch').click();
  await expectPublishing('知识点服务');
  // The switch has to be remembered outside the page's memory, as the reload clears that.
  await page.reload();
  await expect(page.getByRole('switch')).toBeChecked();
  await page.getByRole('switch').click();
  await expectPublishing('实时答疑');
});

test('a saved profile shows at once, after a reload and to others', async ({ user, server }) => {
  const page = await user(pupil, MINE);
  await expect(page.getByText('推荐码:8KQ2M7')).toBeVisible();
  await button(page, '编辑资料').click();
  await expect(page.locator('ion-tab-bar')).toBeHidden();

  const avatar = await choosePicture(page, '头像', 'avatar-lin.webp', '.avatar');
  const background = await choosePicture(page, '背景图', 'avatar-su.webp', '.photo');
  await page.getByLabel('姓名').fill('满小满');
  await page.getByLabel('简介').fill('今天也要弄懂一道题');
  await page.getByLabel('出生年月').fill('2011-03-04');
  await page.locator('ion-select').click();
  await page.getByRole('radio', { name: '男' }).click();
  await answerAlert(page, { header: '性别' }, '确认');
  // With the profile request failing, the new values can't come from asking the server again. They
  // must be taken over from the form on saving.
  const line = await dropRequests(page, PROFILE_REQUEST);
  await button(page, '保 存').click();

  const expectNewProfile = async () => {
    const mine = page.locator('app-mine-detail');
    await expect(mine.getByRole('heading', { name: '满小满' })).toBeVisible();
    await expect(mine.getByText('今天也要弄懂一道题')).toBeVisible();
    await expect(mine.locator('.avatar')).toHaveAttribute('src', avatar);
    await expect(mine.locator('.background')).toHaveAttribute('src', background);
    await expect(page.locator('ion-tab-bar')).toBeVisible();
  };
  await expectNewProfile();
  // From here the reload has to load the profile, so the second check shows what the server has
  // stored.
  await line.mend();
  await page.reload();
  await expectNewProfile();

  // Asks the server for the pupil's profile as the given user, past the page altogether.
  const seenBy = async (id: string) =>
    (await server.ok<Data<UserProfileInfo>>(id, `GET /velko/userProfile/${pupil.id}`)).data;
  expect(await seenBy(teacher.id)).toMatchObject({ name: '满小满', bewrite: '今天也要弄懂一道题', avatar, background });
  expect(await seenBy(pupil.id)).toMatchObject({ gender: '男', birthday: '2011-03-04' });
});

test('a name or description of the wrong length and a failed save leave the form as it is', async ({ user }) => {
  const page = await user(pupil, { path: '/#/phone/mine/edit' });
  // Lets no save get through, so a text that passes the checks shows itself by the network message
  // instead.
  await dropRequests(page, '**/velko/user/updateInfo');
  const save = async (name: string, bewrite: string) => {
    await page.getByLabel('姓名').fill(name);
    await page.getByLabel('简介').fill(bewrite);
    await button(page, '保 存').click();
  };

  // Each row breaks one limit and keeps the other field valid. A name takes 2 to 10 characters, so
  // 11 are too many, and 满 with a blank counts as too short. A description takes 2 to 30, so 1 and
  // 31 fail.
  for (const [name, bewrite, message] of [
    ['满 ', '你好', '请输入有效的姓名[2-10中文]'],
    ['满'.repeat(11), '你好', '请输入有效的姓名[2-10中文]'],
    ['小满', '好', '请输入有效的简介[2-30中文]'],
    ['小满', '好'.repeat(31), '请输入有效的简介[2-30中文]'],
  ]) {
    await save(name, bewrite);
    await answerAlert(page, { message }, '确认');
  }
  // Exactly 10 and 30 characters are still allowed: no alert comes, and the request is made and
  // fails.
  await save('满'.repeat(10), '好'.repeat(30));
  await expectToast(page, NO_NETWORK);
  await expect(page.getByLabel('姓名')).toHaveValue('满'.repeat(10));
});

test('a profile that failed to load can’t be saved over, and can be loaded again', async ({ user }) => {
  const page = await user(pupil, { path: null });
  const line = await dropRequests(page, PROFILE_REQUEST);
  await page.goto('/#/phone/mine/edit');
  await expect(page.getByText(NO_NETWORK)).toBeVisible();
  // The fields were never filled, so saving now would replace the real profile with an empty one.
  await expect(button(page, '保 存')).toBeDisabled();

  await line.mend();
  // The message itself is the button, and loading again through it fills the form without a reload
  // of the page.
  await button(page, `${NO_NETWORK} 重试`).click();
  await expect(page.getByLabel('出生年月')).toHaveValue('2012-05-21');
  await expect(button(page, '保 存')).toBeEnabled();
});

test('back after a reload leads to the own page, which its tab shows again after another', async ({ user }) => {
  const page = await user(pupil, MINE);
  await button(page, '编辑资料').click();
  await expectRoute(page, '/phone/mine/edit');
  await page.reload();
  // The reload has made the form the first page of a newly started app, and 返回 must lead to the
  // own page all the same.
  await button(page, '返回').click();
  await expectRoute(page, '/phone/mine');
  await expect(page.getByText('推荐码:8KQ2M7')).toBeVisible();

  // Goes to another tab and returns, after which the own page must still have its content.
  for (const name of ['首页', '我的']) await page.getByRole('tab', { name }).click();
  await expect(page.getByText('推荐码:8KQ2M7')).toBeVisible();
});

test('a tab’s page is entered again on the way back from a page above the tabs', async ({ user }) => {
  const page = await user(pupil, { path: null });
  const line = await dropRequests(page, PROFILE_REQUEST);
  await page.goto(MINE.path);
  await expectToast(page, NO_NETWORK);

  await line.mend();
  // The settings lie above the tabs, so the own page stays beneath them with its failed load. The
  // code it shows after 返回 proves that coming back loads the profile again.
  await button(page, '设置').click();
  await button(page, '返回').click();
  await expect(page.getByText('推荐码:8KQ2M7')).toBeVisible();
});

test('a browser says that it can’t share into WeChat', async ({ user }) => {
  const page = await user(pupil, MINE);
  await button(page, '分享').click();
  await expectToast(page, '分享需要在App内进行，并已安装微信');
});
