/*
 * Follows tasks from the hall and the home page to the teacher who takes them. The tests check who
 * may take a task, who is told no and why, and where a tap leads: to the recording for a teacher,
 * to the chat for a pupil or for a finished task. Seeded tasks are used where possible, and the
 * rest is set up by direct calls to the server. `hallRow` and `card` find the button of a task in
 * its two forms, both by a text that the task contains.
 */
import type { Page } from '@playwright/test';
import type { UserAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import { LABELS } from '../../server/seeds/catalogue';
import { TASKS } from '../../server/seeds/task-table';
import {
  PEOPLE,
  answerAlert,
  expect,
  expectAlert,
  expectRoute,
  expectToast,
  test,
  topModal,
} from '../support/fixtures';
import { ask, expectOnline, uploadQuestionPhoto } from '../support/dispatch';
import { press } from '../support/screen';
import { holdRequests } from '../support/weak-line';

const { pupil, secondPupil, teacher, secondTeacher, blankTeacher } = PEOPLE;
const GRAB = { header: '接单确认', message: '您确认承接此单吗?' };
const ANSWERER_MODE = { currentQuestionModel: 'answerer' };

const tasks = (page: Page, text?: string) => page.getByRole('article').filter({ hasText: text });
const hallRow = (page: Page, text: string) => tasks(page, text).getByRole('button', { name: '结算' });
const card = (page: Page, text: string) => tasks(page, text).getByRole('button').first();
/** The page beneath names the task too. */
const recording = (page: Page) => page.locator('app-marking');

test('two teachers confirm one task: one records, the other is told', async ({ user }) => {
  // Both teachers open the confirmation before either answers it, so both still believe that the
  // task is free.
  const pages = await Promise.all([teacher, secondTeacher].map((person) => user(person, { device: 'tablet' })));
  for (const page of pages) {
    await press(page, '任务大厅');
    await press(page, '数学');
    await expect(tasks(page)).toHaveCount(3);
    await expect(tasks(page, secondPupil.name)).toContainText(/计件结算.* 元.*赏金\s*5\s*元/);
    await hallRow(page, secondPupil.name).click();
  }
  const [winner, loser] = pages;
  await answerAlert(winner, GRAB, '确认');
  await expectRoute(winner, new RegExp(`^/marking\\?key=${TASKS.rewarded.id}$`));
  // The winner is already at his recording, so this confirmation comes too late. The loser gets
  // the toast and stays where he was.
  await Promise.all([expectToast(loser, '哎呀，手慢了,有人抢先一步啦!'), answerAlert(loser, GRAB, '确认')]);
  await expectRoute(loser, '/pad/tea');
  for (const page of pages) await expect(topModal(page)).toHaveCount(0);
});

test('the hall offers neither the own task nor an uncertified one, and its plus leads to the teacher’s labels', async ({
  user,
  server,
}) => {
  // A label that is added but not yet certified, and below it a task of his own. Each gives the
  // hall one reason to refuse him.
  await server.ok(teacher.id, 'POST /velko/userAnswerer', { labelCode: LABELS.english.labelCode });
  await server.ok(teacher.id, 'POST /velko/questionsQueue/apply', { labelCode: LABELS.charity.labelCode });
  const page = await user(teacher, { path: '/#/task-pool', storage: { currentLabelName: '英语' } });

  // A ratio of 1 demands the whole chip on screen, so the strip must have scrolled to the stored
  // label.
  await expect(page.getByRole('button', { name: '英语', pressed: true })).toBeInViewport({ ratio: 1 });
  await hallRow(page, secondPupil.name).click();
  await expectToast(page, '请先完成标签审核后再接单');
  // His own task is under another label than "英语", so it shows only among all.
  await press(page, '全部');
  await hallRow(page, teacher.name).click();
  await expectToast(page, '自已发布的订单哦');
  await press(page, '添加标签');
  await expectRoute(page, '/tea-labels');
});

test('the hall pages on after another label', async ({ user }) => {
  const page = await user(teacher, { device: 'tablet' });
  const open = { ...TASKS.equation, askerName: '小满', mode: '2', state: '0' };
  // Stands in for the server with 25 tasks in pages of 20. Page 1 starts at 0 and gives the ids 0
  // to 19; page 2 starts at 20 and gives the last five, 20 to 24.
  await page.route('**/questionsQueue/find?*', (route) => {
    const query = new URL(route.request().url()).searchParams;
    const first = (Number(query.get('pageNum')) - 1) * 20;
    const rows = Array.from({ length: first ? 5 : 20 }, (_, at) => ({ ...open, questionId: `${first + at}` }));
    return route.fulfill({ json: { code: 200, rows, total: 25 } });
  });
  await press(page, '任务大厅');
  for (const label of ['物理', '全部']) {
    await press(page, label);
    // After the change of label the list must be back at its top, though the round before had
    // scrolled it to the end.
    await expect(tasks(page).first()).toBeInViewport();
    // Every label gets the same 25 rows, so falling back to 20 shows that the paging has begun
    // anew.
    await expect(tasks(page)).toHaveCount(20);
    await tasks(page).last().scrollIntoViewIfNeeded();
    await page.locator('app-task-list-end').scrollIntoViewIfNeeded();
    await expect(tasks(page)).toHaveCount(25);
  }
});

test('on the phone a pupil’s tap opens the chat', async ({ user }) => {
  const page = await user(pupil);
  await press(page, '抢答');
  await expect(tasks(page, secondPupil.name)).toContainText(/派单中.*￥.*元\s*赏5元/);
  await card(page, secondPupil.name).click();
  await expectRoute(page, new RegExp(`^/chat\\?questionId=${TASKS.rewarded.id}$`));
});

test('on the phone a teacher grabs, reopens what he holds and reads what is finished', async ({ user }) => {
  const page = await user(teacher, { storage: { ...ANSWERER_MODE, currentLabelName: '物理' } });
  // Checks that the recording belongs to the given task, then leaves it, so that the next tap
  // starts from the home page again.
  const leaveRecordingOf = async ({ id }: { id: string }) => {
    await expectRoute(page, new RegExp(`^/marking\\?key=${id}$`));
    await press(page, '退出');
    await expectRoute(page, '/phone/home');
  };

  // A task that he holds already opens at once. Only the free one below asks for confirmation.
  await card(page, '答疑中').click();
  await leaveRecordingOf(TASKS.held);
  await card(page, '派单中').click();
  await answerAlert(page, GRAB, '确认');
  await leaveRecordingOf(TASKS.open);
  // The one he held before and the one he has just taken.
  await expect(tasks(page, '答疑中')).toHaveCount(2);
  await card(page, '待评价').click();
  await expectRoute(page, new RegExp(`^/chat\\?questionId=${TASKS.answered.id}$`));
});

test('on the phone a teacher is led to his labels: without any at once, else for a task he may not take yet', async ({
  user,
  server,
}) => {
  const options = { storage: ANSWERER_MODE };
  // Without any label he is led away as soon as the home page opens, with no tap.
  await expectRoute(await user(blankTeacher, options), '/phone/home/tea-labels');

  const { labelCode, labelName, sceneName } = LABELS.maths;
  await server.ok(blankTeacher.id, 'POST /velko/userAnswerer', { labelCode });
  const page = await user(blankTeacher, options);
  await card(page, secondPupil.name).click();
  await answerAlert(page, { header: '认证提示', message: `需认证${sceneName}${labelName}` }, '确认');

  // Read afresh at each call, because the state changes while the audit goes on.
  const identity = async () =>
    (await server.ok<Data<UserAnswerer[]>>(blankTeacher.id, 'GET /velko/userAnswerer/my')).data[0];
  const [{ id: ids }, url] = [await identity(), await uploadQuestionPhoto(server, blankTeacher)];
  // The certificate has to be attached before the audit is requested for the same label.
  await server.ok(blankTeacher.id, 'POST /velko/userAnswerer/updateCert', { ids, url });
  await server.ok(blankTeacher.id, 'POST /velko/userAnswerer/reqAudit', { ids, auditMind: '', free: 'n' });
  await page.goBack();
  await expectRoute(page, '/phone/home');
  // The tap waits for state 2, since before that the same task would only bring the certification
  // notice again.
  await expect.poll(async () => (await identity()).state).toBe('2');
  await card(page, secondPupil.name).click();
  await answerAlert(page, GRAB, '确认');
  await expectRoute(page, new RegExp(`^/marking\\?key=${TASKS.rewarded.id}$`));
});

test('labels that come late lead no teacher away from what he is writing', async ({ user }) => {
  // The page is loaded by hand, after the hold on the labels is in place.
  const page = await user(blankTeacher, { path: null, storage: ANSWERER_MODE });
  const line = await holdRequests(page, '**/userAnswerer/my');
  await page.goto('/');
  await line.met;
  // He starts writing while it is still unknown whether he has labels.
  await page.getByLabel('发布').click();
  await expect(topModal(page)).toBeVisible();
  await line.mend();
  await expect(page.locator('tasks-pool .chip')).toHaveText('点击添加场景');
  // The labels have come and been shown by now. Without this wait the route could be checked too
  // early, before the page had a chance to lead him away.
  await expect(page.getByRole('progressbar', { name: '加载中' })).toHaveCount(0);
  await expectRoute(page, '/phone/home');
  await expect(topModal(page)).toBeVisible();
});

// One test for each teacher, with the labels expected while asking and while answering. The strip
// is compared as a whole, in order, so a label left over from the other mode would show.
for (const [person, asked, answered] of [
  [teacher, ['全部', '数学'], ['全部', '数学', '物理', '高中数学', '公益辅导']],
  [secondTeacher, ['点击添加场景'], ['全部', '数学', '英语', '语文']],
] as const) {
  test(`after the switch from asking to answering the hall has the labels of ${person.name}`, async ({ user }) => {
    const page = await user(person);
    const strip = page.locator('tasks-pool').getByLabel('标签', { exact: true });
    await press(page, '抢答');
    await expect(strip.locator('.chip')).toHaveText(asked);
    // Without labels she is led to them.
    if (person === secondTeacher) await press(page, '返回');
    await page.getByRole('tab', { name: '我的' }).click();
    await page.getByRole('switch', { name: '答疑模式' }).click();
    await page.getByRole('tab', { name: '首页' }).click();
    await expect(strip.locator('.chip')).toHaveText(answered);
  });
}

test('a teacher reads what the pupil has written, from the hall or the offer to his recording', async ({
  user,
  server,
}) => {
  // Repeated nine times to get a text far longer than a row would need.
  const words = '第（2）问不会，辅助线怎么作？'.repeat(9);
  const tablet = await user(teacher, { device: 'tablet' });
  // The offer comes by push, so his line must stand before she asks.
  await expectOnline(server, teacher);
  await ask(server, pupil, { content: words, imgUrl: await uploadQuestionPhoto(server, pupil) });
  await topModal(tablet).getByText(words).click();
  await press(tablet, '忽略');

  // The same words come a second time, now as a task in the hall instead of an offer.
  const task = { labelCode: LABELS.maths.labelCode, content: words };
  await server.ok(pupil.id, 'POST /velko/questionsQueue/apply', task);
  await press(tablet, '任务大厅');
  await press(tablet, '数学');
  await hallRow(tablet, words).click();
  await answerAlert(tablet, GRAB, '确认');
  await expectRoute(tablet, /^\/marking/);
  await recording(tablet).getByText(words).click();
  // A tap on the words opens them in full, and nothing may be cut off there.
  await expectAlert(tablet, { header: '问题描述', message: words });

  const phone = await user(teacher, { storage: { ...ANSWERER_MODE, currentLabelName: '数学' } });
  // He holds this task since the tablet, so the phone opens the recording without asking for
  // confirmation.
  await card(phone, words).click();
  await expectRoute(phone, /^\/marking/);
  await expect(recording(phone).getByText(words)).toBeVisible();
});
