/*
 * Drives the tablet workspace in real browser pages: a pupil asks from a sheet, the question is
 * dispatched, a teacher takes it, and the lists on both sides follow. People from the seeds come
 * in through the user fixture, often two at a time, and tests that take server also prepare or
 * read questions behind the pages. The small locators below are functions of the page, so the same
 * lookup serves either side. posted runs an action and yields the id of the question it made, by
 * which its state is then followed. A sheet has to be opened before it is used, since its button
 * shares a name with the one beneath.
 */
import type { Page } from '@playwright/test';
import { PAST_QUESTIONS } from '../../server/seeds/question-table';
import { WAITING_PUPIL } from '../../server/seeds/signing-table';
import { posted } from '../support/asking';
import { messages, postTask, say, storeText } from '../support/chat';
import { ask, expectOnline, questionOf } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { accessibilityFindings, standStill } from '../support/inspection';
import { WITHOUT_TIPS, exitRoom, roomOf, takenPurchase, takenQuestion } from '../support/lesson';
import { control } from '../support/media-workbench';
import { button, press, slideFingers } from '../support/screen';
import { chooseInMenu } from '../support/tablet-menu';
import { chooseLabel, chosenLabel, labelRows, questionRows } from '../support/workspace';

const { pupil, pupilWithoutMoney, blankPupil, teacher, secondTeacher, parent } = PEOPLE;
/**
 * The spread of these options is shallow: a test that gives its own storage replaces WITHOUT_TIPS
 * as a whole and does not add to it.
 */
const TABLET = { device: 'tablet' as const, permissions: ['camera', 'microphone'], storage: WITHOUT_TIPS };
const PHOTO = 'e2e/support/question.webp';
const RE_ASK = { header: '提问正在派单', message: '是否中止之前派单,重新提问?' };

test.use({ serverEnv: { NUMBER_IDS: '1' } });

const sheet = (page: Page) => page.getByRole('dialog', { name: '提问' });
const dispatchBox = (page: Page) => page.getByRole('dialog', { name: '派单' });
/**
 * Playwright matches a name by substring unless told otherwise, so a bare name finds the button
 * even when its accessible name also tells the state, as in 小满妈妈 在线.
 */
const person = (page: Page, name: string) => page.getByRole('list', { name: '人员列表' }).getByRole('button', { name });
/**
 * Seeded questions can match too, so a test that counts these rows first notes how many there
 * were.
 */
const dispatchedRows = (page: Page) => questionRows(page).filter({ hasText: '派单中' });

/**
 * The choices are pressed in the given order. Without any, the sheet merely opens and keeps what
 * was last chosen for the label, which several tests rely on.
 */
async function openSheet(page: Page, ...choices: string[]): Promise<void> {
  await expect(chosenLabel(page)).toBeVisible();
  await press(page, '开始提问');
  // Until then the sheet's button of the same name would be taken for the one that it covers.
  await expect(sheet(page)).toBeVisible();
  await press(page, ...choices);
}

/**
 * Expects the sheet to be open with 相册 chosen. The wait for the file chooser has to start before
 * the press, or the event could pass unheard.
 */
async function pickFromAlbum(page: Page): Promise<void> {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '开始提问')]);
  await chooser.setFiles(PHOTO);
}

test('the guide shows once, and each label keeps its choices and its price', async ({ user }) => {
  // This storage takes the place of the one in TABLET, because a later key wins over a spread one.
  const page = await user(pupil, { ...TABLET, storage: { skip_guide_velko: '' } });
  // A readyState of 0 means that the video has loaded nothing, so any other value proves that its
  // source was found and could be read.
  await expect(page.getByRole('dialog', { name: '新手指南' }).locator('video')).not.toHaveJSProperty('readyState', 0);
  await press(page, '不再显示');
  // The second row presses 多题 alone and depends on the first having left 实时视频 and 初级 chosen for
  // 数学. Its price then goes from 2元 for a question to 1元 for a minute.
  const quotes = [
    ['数学', ['实时视频', '单题', '初级', '无图'], '2元/每题'],
    ['数学', ['多题'], '1元/每分钟'],
    ['英语', ['单题'], '包月'],
    ['公益辅导', ['任务讲解'], '公益免费'],
  ] as const;
  for (const [label, choices, quote] of quotes) {
    await chooseLabel(page, label);
    await openSheet(page, ...choices);
    await expect(sheet(page)).toContainText(quote);
    // An empty array asserts that no button is disabled. For 公益辅导 exactly these two have to be, in
    // this order.
    await expect(sheet(page).locator('button:disabled')).toHaveText(label === '公益辅导' ? ['多题', '无图'] : []);
    // Going back closes the sheet without leaving the workspace, so the next round can choose a
    // label straight away.
    await page.goBack();
    await expect(sheet(page)).toHaveCount(0);
  }

  // From here on everything has to come from what was kept: the label chosen last, and for 数学 the
  // 多题 of the second row, which is why 1元/每分钟 is expected and not 2元.
  await page.reload();
  await expect(chosenLabel(page)).toHaveText('公益辅导');
  await press(page, '选择标签');
  // The pattern is anchored at both ends, so the row may hold nothing besides the label and its
  // level.
  await expect(labelRows(page).filter({ hasText: '公益辅导' })).toHaveText(/^\s*公益辅导\s*初中\s*$/);
  await labelRows(page).filter({ hasText: '数学' }).click();
  await openSheet(page);
  await expect(sheet(page)).toContainText('1元/每分钟');
  await expect(page.getByText('新手指南')).toHaveCount(0);
  await press(page, '关闭');
  await page.getByRole('tab', { name: '我的应用' }).click();
  await expect(page.getByRole('region', { name: '我的应用' })).toBeInViewport({ ratio: 0.99 });
  await expect(page.getByRole('tab', { selected: true })).toHaveAccessibleName('我的应用');
});

test('a pupil without money is led to a top-up, one without labels finds them', async ({ user }) => {
  const [poor, blank] = await Promise.all([
    user(pupilWithoutMoney, { ...TABLET, path: null }),
    user(blankPupil, TABLET),
  ]);
  // She was opened without a path so that the wait can be set up before the first load. The
  // balance has then arrived by the time she asks.
  await Promise.all([poor.waitForResponse(/loadUserBalance/), poor.goto('/')]);
  await openSheet(poor, '无图');
  await expect(sheet(poor)).toContainText('2元/每题');
  await press(poor, '开始提问');
  await expect(poor.getByText('余额不足10元,请充值!')).toBeVisible();

  // openSheet cannot be used here, as it waits for a chosen label and this pupil has none yet.
  await press(blank, '开始提问', '无图');
  // The toast is watched for from before the press, since it may be gone again soon after.
  await Promise.all([expectToast(blank, '请选择标签话题'), press(blank, '开始提问')]);
  await press(blank, '关闭', '添加标签');
  for (const name of ['数学', '物理']) {
    // One label is answered by the server before the next is pressed. 数学, the first of the two,
    // ends up as the chosen one.
    await Promise.all([blank.waitForResponse(/userAsker$/), press(blank, name)]);
  }
  await press(blank, '提交保存');
  await expect(chosenLabel(blank)).toHaveText('数学');
  await expect(blank.getByText('暂无数据')).toBeVisible();
});

test('after a change of role and back she asks, he takes it, and both lists follow the lesson', async ({
  user,
  server,
}) => {
  const [she, he] = await Promise.all([user(pupil, TABLET), user(teacher, { ...TABLET, clock: true })]);
  for (const page of [she, he]) await expect(chosenLabel(page)).toBeVisible();
  // She goes to the answering side and back before asking; 任务大厅 exists on that side alone, so its
  // coming and going shows that each change is complete.
  await chooseInMenu(she, '答疑模式');
  await expect(button(she, '任务大厅')).toBeVisible();
  await chooseInMenu(she, '提问模式');
  await expect(button(she, '任务大厅')).toHaveCount(0);
  await expectOnline(server, pupil, teacher);

  await openSheet(she, '无图');
  // The double click stands for a hurried second tap. What follows goes on with the one id that
  // posted returns.
  const id = await posted(she, () => button(she, '开始提问').dblclick());
  await expect(dispatchBox(she)).toContainText('派单中');
  await expect(questionRows(she).first()).toContainText(/实时答疑.*派单中/);
  // The unread marks are read once the new rows are there.
  await Promise.all([she.waitForResponse(/questionsQueue\/mine/), press(she, '刷新')]);
  await expect(questionRows(she).first().locator('[aria-current]')).toHaveCount(1);
  // A tap on a row that is still being dispatched gives this toast and opens no room.
  await Promise.all([expectToast(she, '正在派单,请稍候...'), questionRows(she).first().click()]);
  await press(he, '抢 答');
  await expect(roomOf(she)).toBeVisible();
  await expect(he.locator('.pop-view')).toBeVisible();
  // His session alone was given a clock, so the thirty seconds pass on his page and not on hers.
  await he.clock.fastForward(30_000);
  await expect(roomOf(she).getByText(/^\d+秒$/)).toBeVisible();

  await exitRoom(she);
  await she.getByRole('button', { name: /提交/ }).click();
  await Promise.all([expectRoute(she, '/pad/stu'), expectRoute(he, '/pad/tea')]);
  // Polled, because the pages can change before the settlement is stored. State 4 is what the
  // lists show as 已结算.
  await expect.poll(async () => (await questionOf(server, pupil, id)).state).toBe('4');
  // Her list may have been read just before the settlement, of which only he is told.
  await press(she, '刷新');
  await expect(questionRows(she).first()).toContainText(/陈老师.*已结算/);
  // One pattern checks name, kind, state and age within a single row, and the count of one rules
  // out a second row for the same lesson.
  await expect(questionRows(he).filter({ hasText: /小满.*实时答疑.*已结算.*(刚刚|分钟前)/ })).toHaveCount(1);
  await expect(dispatchBox(she)).toHaveCount(0);
});

test('a task that he accepts in the hall shows in his workspace, whose label was another', async ({ user }) => {
  const page = await user(teacher, TABLET);
  await expect(chosenLabel(page)).toHaveText('数学');
  await press(page, '任务大厅', '全部');
  await page.getByRole('article').filter({ hasText: '拉力的力臂' }).getByRole('button', { name: '结算' }).click();
  await answerAlert(page, { header: '接单确认', message: '您确认承接此单吗?' }, '确认');
  await expectRoute(page, /^\/marking/);
  await press(page, '退出');
  // The accepted task belongs to 物理, so the workspace has to leave 数学, its label at the start, for
  // the row to be seen.
  await expect(chosenLabel(page)).toHaveText('物理');
  await expect(questionRows(page).filter({ hasText: '答疑中' })).toHaveCount(2);
});

test('a search that nobody answers is cancelled, replaced, or becomes a task', async ({ user, server }) => {
  const page = await user(pupil, { ...TABLET, clock: true });
  // Returns the poll and not its result; a caller has to add toBe and await that. The state is
  // read from the server and not from the page.
  const stateOf = (id: string) => expect.poll(async () => (await questionOf(server, pupil, id)).state);
  let now = Date.now();
  // Adds to the time reached so far, so the calls build on one another: 0, then 60, then 540 put
  // the page 600 seconds after the start. A fixed time changes what Date tells while timers keep
  // running.
  const pass = (seconds: number) => page.clock.setFixedTime((now += seconds * 1000));
  const crop = () => posted(page, () => control(page, '裁剪').click());
  await expect(questionRows(page)).toHaveCount(20);
  // Taken before anything is asked, so that later counts can be told as this number plus the
  // test's own question.
  const others = await dispatchedRows(page).count();
  // Stops the page's time here, so that the box below still shows the full 60 however long the
  // steps between take.
  await pass(0);

  await openSheet(page, '无图');
  const cancelled = await posted(page, () => press(page, '开始提问'));
  await expect(dispatchBox(page)).toContainText('60');
  await dispatchBox(page).getByRole('button', { name: '取消' }).click();
  await stateOf(cancelled).toBe('-2');
  await expect(questionRows(page)).toHaveCount(20);

  await openSheet(page);
  const replaced = await posted(page, () => press(page, '开始提问'));
  // The earlier search is still running, so choosing a picture now brings up the question whether
  // to give it up. 取消 leaves the sheet as it was and the picture can be picked again; 确认 leads on
  // to the cropping, after which the old question is found cancelled.
  await openSheet(page, '相册');
  await pickFromAlbum(page);
  await answerAlert(page, RE_ASK, '取消');
  await pickFromAlbum(page);
  await answerAlert(page, RE_ASK, '确认');
  const lapsed = await crop();
  await stateOf(replaced).toBe('-2');
  await expect(dispatchBox(page)).toBeVisible();
  await pass(60);
  // With this choice the search outlives its first 60 seconds: the row is still counted as 派单中,
  // and goes when 600 seconds have passed and the state has become -2.
  await press(page, '到期，取消订单', '确认(10)');
  await expect(dispatchedRows(page)).toHaveCount(others + 1);
  await pass(540);
  await stateOf(lapsed).toBe('-2');
  await expect(dispatchedRows(page)).toHaveCount(others);

  // No choice is pressed, as 相册 is remembered from the round before.
  await openSheet(page);
  await pickFromAlbum(page);
  const published = await crop();
  await expect(dispatchBox(page)).toBeVisible();
  await pass(60);
  // The other way out of an unanswered search: the same question, with the same id, goes on as a
  // task and its chat opens.
  await press(page, '发布讲解任务', '确认(10)');
  await expectRoute(page, new RegExp(`^/chat\\?questionId=${published}$`));

  await press(page, '返回');
  await expect(questionRows(page).first()).toContainText('视频讲解');
  await openSheet(page, '任务讲解', '开始提问');
  await control(page, '拍照').click();
  // The crop inside the pattern is awaited first, so the question is already posted when the route
  // is checked. A task asked for directly goes to its chat without a search.
  await expectRoute(page, new RegExp(`^/chat\\?questionId=${await crop()}$`));
});

test('they talk in their panes, also after another chat, and an unread message is marked', async ({ user, server }) => {
  const { id } = PAST_QUESTIONS.unreadByPupil;
  // Posted before either page opens, so both find the task already in their lists.
  const task = await postTask(server, pupil, teacher);
  const [she, he] = await Promise.all([user(pupil, TABLET), user(teacher, TABLET)]);
  for (const page of [she, he]) await expect(chosenLabel(page)).toBeVisible();
  await expectOnline(server, pupil, teacher);
  await expect(questionRows(she).getByRole('img', { name: '有未读消息' })).toHaveCount(1);
  await expect(she.getByRole('group', { name: '未读消息' })).toHaveText('1');
  for (const page of [she, he]) await expect(page.getByRole('log')).toContainText('第二问怎么做？');
  await say(she, '老师在吗');
  await expect(messages(he)).toContainText(['老师在吗']);

  // void keeps evaluate from waiting for the navigation; the first message of the other chat tells
  // when it is there.
  await she.evaluate((questionId) => void workbench.links.go('chat', { questionId }), id);
  await expect(she.locator('app-chat-page app-chat-message').first()).toBeVisible();
  // Stored while she looks at the other chat, so her pane has to pick it up on her return, in the
  // right place between the two spoken messages.
  await storeText(server, teacher, task, '在的');
  await press(she, '返回');
  await expect(messages(she)).toContainText(['老师在吗', '在的']);
  await say(he, '先画辅助线');
  await expect(messages(she)).toContainText(['老师在吗', '在的', '先画辅助线']);
  await Promise.all([expectRoute(she, '/pad/stu'), expectRoute(he, '/pad/tea')]);

  // A click in Playwright is strict, so this also demands that exactly one row is being
  // dispatched.
  await dispatchedRows(she).click();
  await expect(she.locator('app-workspace-frame chat-question')).toContainText('待接单');
  await she.locator('chat-question').getByRole('button', { name: '取消' }).click();
  await answerAlert(she, { message: '您确认取消此单吗?' }, '确认');
  await expect(questionRows(she).filter({ has: she.locator('[aria-current]') })).toContainText('已取消');
  // The bell counts at a load, which the report of the last message as read may not have reached yet.
  await expect(async () => {
    await press(she, '刷新');
    await expect(she.getByRole('group', { name: '未读消息' })).toHaveText('', { timeout: 2000 });
  }).toPass();
  await she.getByPlaceholder('名称检索...').fill('何');
  await expect(questionRows(she).filter({ hasNotText: '何老师' })).toHaveCount(0);
  // The check above would also pass on an empty list, hence this one.
  await expect(questionRows(she).first()).toBeVisible();
});

for (const [meeting, take] of Object.entries({ lesson: takenQuestion, 'video purchase': takenPurchase }))
  test(`a running ${meeting} calls its teacher in once, and then waits for a tap`, async ({ user, server }) => {
    // The lesson or purchase is already running when the teacher's page loads, which is what calls
    // him in.
    await take(server, pupil, teacher);
    const page = await user(teacher, TABLET);
    await expect(roomOf(page)).toBeVisible();
    // Leaves the room for the workspace. This time he is not drawn in again: 重进 is offered, and a
    // tap on the row brings the room back.
    await page.evaluate(() => void workbench.links.goRoot('/pad/tea'));
    await expect(page.locator('chat-question').getByRole('button', { name: '重进' })).toBeVisible();
    await questionRows(page).first().click();
    await expect(roomOf(page)).toBeVisible();
  });

test('an answerer narrows her list until a label is chosen, and her mother takes a call', async ({ user, server }) => {
  const page = await user(pupil, TABLET);
  await chooseLabel(page, '英语');
  await expect(questionRows(page)).toContainText(['苏老师']);
  // Label and person narrow the list together, and under 英语 there is nothing from this teacher.
  // Choosing the same label once more drops the person, and 苏老师 is back.
  await person(page, '赵老师').click();
  await expect(page.getByText('暂无数据')).toBeVisible();
  await expect(button(page, '签约详情')).toBeVisible();
  await expect(button(page, '呼叫')).toHaveCount(0);
  await chooseLabel(page, '英语');
  await expect(questionRows(page)).toContainText(['苏老师']);
  await expect(button(page, '签约详情')).toHaveCount(0);

  const mother = await user(parent, TABLET);
  await expectOnline(server, pupil, parent);
  await press(page, '人员列表');
  // The name includes 在线, so the click waits until her list shows the mother as online. Only then
  // is 呼叫 pressed, which was not offered for 赵老师 above.
  await person(page, '小满妈妈 在线').click();
  await press(page, '呼叫');
  await press(mother, '接 听');
  await Promise.all([page, mother].map((one) => expectRoute(one, /^\/tutor\?roomId=C/)));
});

test('a teacher signs a pupil, and gets offers only while not resting', async ({ user, server }) => {
  const page = await user(secondTeacher, TABLET);
  await press(page, '选择标签');
  await expect(labelRows(page).filter({ hasText: '英语' })).toHaveText(/多场景\s*高级/);
  await labelRows(page).filter({ hasText: '英语' }).click();
  // Points at the mark inside the person's button and not at the button. After the signing the
  // mark has to be gone while the person stays in the list.
  const name = person(page, WAITING_PUPIL.name).locator('.unsigned');
  await name.click();
  await press(page, '签约详情', '+ 签 约');
  await answerAlert(page, {}, '确认');
  await expect(button(page, '- 解 约')).toBeVisible();
  await page.goBack();
  await expect(topModal(page)).toHaveCount(0);
  await expect(name).toHaveCount(0);
  await expect(person(page, WAITING_PUPIL.name)).toBeVisible();

  // Waits for the server's answer as well as the click, so that a question asked next meets the
  // new state.
  const toggle = () => Promise.all([page.waitForResponse(/updateState/), page.getByRole('switch').click()]);
  await toggle();
  await expect.poll(() => page.evaluate(() => localStorage['velko_tea_state'])).toBe('3');
  await Promise.all([page.waitForResponse(/userProfile\/self/), page.reload()]);
  await expect(page.getByRole('switch')).not.toBeChecked();
  await expectOnline(server, secondTeacher);
  // Asked while she rests, so she may not even take it by a direct request. It is then cancelled
  // to clear the way for the pupil's second question.
  const unheard = await ask(server, pupil);
  await expect(server.ok(secondTeacher.id, 'POST /velko/questions/grab', { id: unheard })).rejects.toThrow();
  await server.ok(pupil.id, 'POST /velko/questions/cancel', { id: unheard });
  await toggle();
  await ask(server, pupil);
  await expect(button(page, '抢 答')).toBeVisible();
});

test('picture, city and theme show at once and stay; a refused picture is not shown', async ({ user }) => {
  const page = await user(blankPupil, TABLET);
  const avatar = page.locator('app-profile-block .avatar');
  const chooser = page.getByLabel('更换头像');
  await chooser.setInputFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') });
  await answerAlert(page, { message: '请选择正确格式的图片上传,如JPEG,PNG等' }, '确认');
  // Answers a single upload with a failure; the next one goes through to the server.
  await page.route('**/updateAvatar', (route) => route.fulfill({ json: { code: 500, msg: '不行' } }), { times: 1 });
  await Promise.all([expectToast(page, '不行'), chooser.setInputFiles(PHOTO)]);
  // A picture that was uploaded has an address with this ending. The toast has been seen by now,
  // so the refusal has already been handled.
  await expect(avatar).not.toHaveAttribute('src', /-zx100$/);

  // Run once right after the changes and once after a reload, so the same three things are shown
  // to appear at once and to last.
  const expectAll = async () => {
    await expect(avatar).toHaveAttribute('src', /-zx100$/);
    await expect(page.locator('app-profile-block .city')).toHaveText(/.+市$/);
    await expect(page.locator('html')).toHaveCSS('--velko-theme-color', '#ffee00');
  };
  await chooser.setInputFiles(PHOTO);
  await press(page, '点亮城市');
  await page.getByLabel('主题颜色').fill('#ffee00');
  await expectAll();
  await page.reload();
  await expectAll();
  await standStill(page);
  expect(await accessibilityFindings(page)).toEqual([]);

  // A second page of the same context shares its local storage, so it has to come up in the chosen
  // colour too, even on another route.
  const store = await page.context().newPage();
  await store.goto('/#/pad/stu/apps');
  await expect(store.locator('html')).toHaveCSS('--velko-theme-color', '#ffee00');
});

test('a swipe that begins on the chat turns the slide', async ({ user }) => {
  const page = await user(pupil, TABLET);
  // The chat has to be in place first, or the fingers would not land on it.
  await expect(page.getByRole('log')).toBeVisible();
  await slideFingers(page, [1100, 200]);
  await expect(page.getByRole('tab', { name: '学习资源' })).toHaveAttribute('aria-selected', 'true');
});

test('upright, the teacher’s left column goes but for its menu, and all of the pupil’s controls stay on screen', async ({
  user,
}) => {
  const upright = { ...TABLET, viewport: { width: 820, height: 1180 } };
  const [she, he] = await Promise.all([user(pupil, upright), user(teacher, upright)]);
  await expect(button(he, '任务大厅')).toBeVisible();
  await expect(he.locator('app-profile-block')).toBeHidden();
  await press(he, '设置');
  await expect(he.getByRole('navigation', { name: '设置' })).toBeVisible();
  // A ratio of 1 demands the entire button, so one that is cut off at an edge fails.
  for (const name of ['设置', '添加频道', '人员列表', '会员套餐', '选择标签', '开始提问', '发送']) {
    await expect(button(she, name)).toBeInViewport({ ratio: 1 });
  }
});
