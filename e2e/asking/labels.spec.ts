/*
 * Takes pupils through choosing the labels they follow, and teachers through applying for labels,
 * being certified and removing them. The first two tests run once per device: phone and tablet
 * differ in how the label page is reached and left, while the steps between are shared. `ticked`
 * reads the selection from the pressed tiles, and requests made as the same user through
 * `server.ok` show whether the server agrees. The later tests take up single cases such as a
 * refused removal, an account without a mobile number and a list that failed to load.
 */
import type { Page } from '@playwright/test';
import type { UserAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import type { UserAsker } from '@/records/asker';
import { LABELS } from '../../server/seeds/catalogue';
import type { Device } from '../support/devices';
import { ask, expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { solveCaptcha } from '../support/login';
import { button } from '../support/screen';
import { chosenLabel, labelRows, manageLabels } from '../support/workspace';

const { pupil, blankTeacher, teacher } = PEOPLE;
const PROOF = 'server/seeds/pictures/certificate.webp';

/**
 * Matches pressed tiles only. Its count therefore also falls to zero when the page with the tiles
 * is gone, which the pupil's test uses to see that it was left.
 */
const ticked = (page: Page) => page.locator('.tiles [aria-pressed=true]');

/** On a phone through the own page in answerer mode and the settings; on a tablet from the workspace. */
async function openQualifications(page: Page, device: Device): Promise<void> {
  if (device === 'tablet') return button(page, '添加标签').click();
  await page.getByRole('tab', { name: '我的' }).click();
  await page.getByLabel('答疑模式').click();
  await button(page, '设置').click();
  await page.getByRole('button', { name: '答主认证' }).click();
}

// Holds for every test here. The teacher's test needs a pending application to be decided while it
// is still polling; a long review would outlast its expectations.
test.use({ serverEnv: { REVIEW_SECONDS: '1' } });

for (const device of ['phone', 'tablet'] as const) {
  test(`a pupil follows and drops labels on a ${device}`, async ({ user, server }) => {
    const page = await user(pupil, { device });
    await expectRoute(page, device === 'phone' ? '/phone/home' : '/pad/stu');
    await (device === 'phone' ? page.goto('/#/stu-labels') : manageLabels(page));
    await expect(ticked(page)).toHaveCount(4);
    await button(page, '英语 (已购)').click();
    await expectToast(page, '已购项目 不能取消');
    await button(page, '物理').click();
    await expectToast(page, '该标签下还有未结束的提问');
    // Each tap toggles. Of the four ticked at the start, 英语 and 物理 were refused and stay; 语文 and
    // 化学 are added and 公益辅导 is dropped, so 4 + 2 - 1 leaves five.
    for (const label of ['语文', '化学', '公益辅导']) await button(page, label).click();
    // The order is that of the tiles, not of the taps. A string has to match the whole text, so
    // 英语, whose tile also says that it is bought, needs a pattern.
    await expect(ticked(page)).toHaveText(['数学', '语文', /英语/, '物理', '化学']);

    await page.getByRole('button', { name: '点击切换' }).click();
    await page.locator('app-scene-dialog').getByPlaceholder('名称检索').fill('兴趣');
    await button(page, '兴趣特长').click();
    await button(page, '围棋').click();
    const followed = async () => {
      const { data } = await server.ok<Data<UserAsker[]>>(pupil.id, 'GET /velko/userAsker/my');
      return data.map(({ labelName }) => labelName).toSorted();
    };
    // Polled before the closing button is pressed, so the taps themselves must have reached the
    // server. Both sides are sorted because the order of the answer doesn't matter; the six are
    // the five above and 围棋 from the other scene.
    await expect.poll(followed).toEqual(['数学', '英语', '物理', '语文', '化学', '围棋'].toSorted());

    await button(page, device === 'phone' ? '返 回' : '提交保存').click();
    await expect(ticked(page)).toHaveCount(0);
    await expect(
      (device === 'phone' ? page.locator('home-discover') : labelRows(page)).getByText('围棋'),
    ).toBeVisible();
    await expectRoute(page, device === 'phone' ? '/phone/home' : '/pad/stu');
  });

  test(`a teacher applies for a label on a ${device}, is certified and gets its offers`, async ({ user, server }) => {
    const page = await user(blankTeacher, { device });
    await openQualifications(page, device);
    await button(page, '化学').click();
    await button(page, device === 'phone' ? '我选好了' : '提交保存').click();
    await expect(button(page, '新建 化学')).toBeVisible();
    await expect(button(page, '提交认证')).toBeDisabled();

    // Without a label chosen, the picture is turned away with an alert. The same file is therefore
    // given again once 新建 化学 has been tapped.
    await page.getByLabel('相册选择').setInputFiles(PROOF);
    await answerAlert(page, { message: '请先选择对应的项目' }, '确认');
    await button(page, '新建 化学').click();
    await page.getByLabel('相册选择').setInputFiles(PROOF);
    // A picture that failed to load has a natural width of 0, so 200 shows that the uploaded one
    // was really decoded.
    await expect(page.getByAltText('证明图片')).toHaveJSProperty('naturalWidth', 200);
    await page.getByLabel('自我简介').fill('化学系毕业，带过三届初三。');
    await button(page, '提交认证').click();
    await expectToast(page, '提交成功');
    await expect(button(page, '待审 化学')).toBeVisible();

    // The application has to outlast a restart of the server. Only afterwards does the poll wait
    // for state '2', so the review must also come to its end in the restarted process.
    await server.kill();
    await server.start();
    const mine = async () =>
      (await server.ok<Data<UserAnswerer[]>>(blankTeacher.id, 'GET /velko/userAnswerer/my')).data;
    await expect
      .poll(mine)
      .toMatchObject([{ ...LABELS.chemistry, state: '2', auditMind: '化学系毕业，带过三届初三。' }]);
    await button(page, device === 'phone' ? '返回' : '关闭').click();
    // Waits until the old page is gone. Otherwise the next step could act on it, and the new grade
    // would not be read from a page opened afresh.
    await expect(button(page, '待审 化学')).toHaveCount(0);
    await (device === 'phone' ? page.getByRole('button', { name: '答主认证' }).click() : manageLabels(page));
    await expect(button(page, '初级 化学')).toBeVisible();

    await expectOnline(server, blankTeacher);
    // The question carries the label that was just certified, so an offer appearing here shows
    // that the certification also counts when teachers are chosen.
    await ask(server, pupil, { labelCode: LABELS.chemistry.labelCode });
    await expect(page.locator('app-incoming')).toContainText(/小满.*化学/);
  });
}

test('a teacher is told what is missing, and removes an identity after a question', async ({ user }) => {
  const page = await user(teacher, { path: '/#/phone/home/tea-labels?msg=需认证初中化学' });
  await answerAlert(page, { header: '认证提示', message: '需认证初中化学' }, '确认');
  for (const label of ['物理', '公益辅导']) {
    await button(page, `移除${label}`).click();
    await answerAlert(page, { header: '移除确认' }, '确认');
    // The refusal comes only after the confirmation, which is why both labels pass through the
    // same alert. 物理 then stays in the list below, and only 公益辅导 disappears.
    if (label === '物理') await expectToast(page, '该标签下还有未完成的答疑');
  }
  await expect(page.locator('.identity')).toHaveText(['高级 数学', '中级 物理']);
});

test('the tablet’s workspace reloads its labels on the way back from a page above it', async ({ user }) => {
  const page = await user(blankTeacher, { device: 'tablet' });
  await button(page, '设置').click();
  // Goes to the label page by way of the settings, so that it lies above the workspace. The label
  // added there has to be picked up when the workspace comes back into view.
  await page.getByRole('button', { name: '我的设置' }).click();
  await page.getByRole('button', { name: '答主认证' }).click();
  await button(page, '化学').click();
  await button(page, '我选好了').click();
  await expect(button(page, '新建 化学')).toBeVisible();
  await button(page, '返回').click();
  // This teacher had no label before, so the new one becomes the chosen one without a tap. No
  // proof was handed in, hence the remark in the box below.
  await expect(chosenLabel(page)).toHaveText('化学');
  await button(page, '选择标签').click();
  await expect(page.locator('app-label-box')).toContainText('未提交审核');
});

test('an account without a mobile number binds one before it takes a label', async ({ user, server }) => {
  const page = await user(blankTeacher);
  // The app must have started before `workbench` can be used inside the page.
  await expectRoute(page, '/phone/home');
  // No SMS code leads to an account that came in through WeChat, so this one only looks like it.
  await page.evaluate(() => workbench.globalData.updateUserProfile({ userId: 'wx-1' }));
  // Only the part after the # changes, so the browser doesn't load the document again and the
  // altered profile stays in memory.
  await page.goto('/#/tea-labels');
  await expect(topModal(page)).toContainText('为及时答疑派单(短信+AI电话),请绑定手机号');
  await button(page, '关闭').click();
  await expect(topModal(page)).toHaveCount(0);
  // Closing the first dialog was allowed, but taking a label asks for the number again, and until
  // it is bound no tile may be ticked.
  await button(page, '化学').click();
  await page.getByPlaceholder('请输入手机号').fill(teacher.id);
  await expect(ticked(page)).toHaveCount(0);

  await solveCaptcha(page, server, '获取验证码');
  await page.getByPlaceholder('请输入短信验证码').fill(await server.smsCode(teacher.id));
  await button(page, '提交绑定').click();
  await expectToast(page, '绑定成功');
  await button(page, '关闭').click();
  await button(page, '化学').click();
  // The number bound is the teacher's, so the page now shows that account's three labels, 数学, 物理
  // and 公益辅导, together with the 化学 just tapped.
  await expect(ticked(page)).toHaveText(['数学', '物理', '化学', '公益辅导']);
});

test('the asker’s page hides the phone’s tab bar until it is left', async ({ user }) => {
  const page = await user(pupil, { path: '/#/phone/home/stu-labels' });
  // `toBeHidden` also passes for an element that doesn't exist yet, so the page must have drawn
  // its labels before the tab bar is checked.
  await expect(button(page, '数学')).toBeVisible();
  await expect(page.locator('ion-tab-bar')).toBeHidden();
  await button(page, '返 回').click();
  await expectRoute(page, '/phone/home');
  await expect(page.locator('ion-tab-bar')).toBeVisible();
});

test('an asker whose labels did not arrive is offered a retry, not labels without their ticks', async ({ user }) => {
  // No page is opened at first, so that the route below is in place before the app sends its first
  // request.
  const page = await user(pupil, { path: null });
  await page.route('**/userAsker/my*', (route) => route.fulfill({ json: { code: 500, msg: '出错了' } }), { times: 1 });
  // Waits for the list of labels itself, which does arrive. Without that, the absence of tiles
  // could merely mean that nothing had loaded yet. The failure is served once, so the retry gets
  // through to the server.
  await Promise.all([page.waitForResponse('**/labels/list*'), page.goto('/#/stu-labels')]);
  await expect(button(page, '出错了 重试')).toBeVisible();
  await expect(page.locator('.tiles [aria-pressed]')).toHaveCount(0);
  await button(page, '出错了 重试').click();
  await expect(ticked(page).first()).toBeVisible();
});
