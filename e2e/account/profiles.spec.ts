/*
 * Drives the pages on which one user looks at another, and the lists and bindings that link users.
 * The user fixture opens a page for a given person, while server sends requests on a person's
 * behalf, so a test can hold the page against the stored data. Most changes go through act, which
 * clicks a button and confirms its question; afterwards the texts found by actions tell how the
 * two people stand, with '+' for a link that can begin and '-' for one that can end. Several
 * expected counts depend on the seed tables, so a changed seed row can change the results here.
 */
import type { Page } from '@playwright/test';
import type { MemberAnswerer } from '@/records/answerer';
import type { Data } from '@/records/api-response';
import { LISTED, PHYSICS_TEACHERS, SIGNINGS, WAITING_PUPIL } from '../../server/seeds/signing-table';
import { ask, expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { buttonWith } from '../support/screen';

const { pupil, secondPupil, teacher, secondTeacher, thirdTeacher, parent } = PEOPLE;
/**
 * The question asked before somebody joins or leaves the fans or the black list, and therefore the
 * default of act.
 */
const LIST_CHANGE = { header: '操作确认', message: '您确认执行此操作吗？' };
const ACCEPT = { header: '确认签约吗', message: '您确认通过签约吗？' };
const END = { header: '确认解约', message: '解约将删除一切关联数据，且不可恢复！' };

/**
 * Without exact, Playwright would also accept a heading that merely contains the name.
 */
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
/**
 * The leading sign and space keep buttons such as 返回 or 修改资料 out. toHaveText with an array
 * compares number and order too, so a list of one text also proves that no other action is
 * offered.
 */
const actions = (page: Page) => page.getByRole('button', { name: /^[+-] / });
const entries = (page: Page) => page.locator('app-partner-list').getByRole('listitem');
const offer = (page: Page) => page.locator('app-incoming');

/**
 * Confirms the question but checks no outcome; that is left to the caller, by a toast, the button
 * texts or a count.
 */
async function act(page: Page, action: string, question = LIST_CHANGE): Promise<void> {
  await buttonWith(page, action).click();
  await answerAlert(page, question, '确认');
}

test('a teacher refuses a request and accepts it after all; either side ends it, and the pupil asks again', async ({
  user,
  server,
}) => {
  const { id } = SIGNINGS.waiting;
  // Reads the record anew on each call, as its state changes in the course of the test.
  const signing = async () =>
    (await server.ok<Data<MemberAnswerer>>(secondTeacher.id, `GET /velko/memberAnswerer/${id}`)).data;
  const path = `/#/stu-profile?userId=${WAITING_PUPIL.id}&answererId=${id}`;
  const answerer = await user(secondTeacher, { device: 'tablet', path });
  await buttonWith(answerer, '+ 签 约').click();
  // Answering 拒绝 here does not yet refuse the request: the next step still finds the '- 拒 约'
  // button and goes through a question of its own.
  await answerAlert(answerer, ACCEPT, '拒绝');
  await act(answerer, '- 拒 约', { header: '确认拒绝吗', message: '您确认拒绝签约吗？' });
  await expect(actions(answerer)).toHaveText(['+ 签 约']);
  // The wait for the toast starts together with the action, because a toast that closes by itself
  // could be gone before a later wait began.
  await Promise.all([expectToast(answerer, '操作成功'), act(answerer, '+ 签 约', ACCEPT)]);
  await expect(actions(answerer)).toHaveText(['- 解 约']);
  const { state, answererId } = await signing();
  expect(state).toBe('OK');

  const asker = await user(WAITING_PUPIL, {
    path: `/#/tea-profile?userId=${secondTeacher.id}&answererId=${answererId}`,
  });
  await Promise.all([expectToast(asker, '解约成功'), act(asker, '- 解 约', END)]);
  // A plain click instead of act, since asking for a signing brings up no question.
  await Promise.all([expectToast(asker, '签约申请提交成功'), buttonWith(asker, '+ 签 约').click()]);
  // '- 解 约' is offered while the new request is still waiting; the teacher accepts it only further
  // down.
  await expect(actions(asker)).toHaveText(['- 解 约', '+ 粉 丝', '+ 黑名单']);

  // The teacher's page has been open since before the pupil ended the signing and asked again, so
  // it is loaded afresh to show the new request.
  await answerer.reload();
  await act(answerer, '+ 签 约', ACCEPT);
  await Promise.all([expectToast(answerer, '解约成功'), act(answerer, '- 解 约', END)]);
  await expect(actions(answerer)).toHaveCount(0);
  // The ended record can still be read; it carries the state DL rather than being gone.
  expect((await signing()).state).toBe('DL');
});

test('a teacher on the black list gets no question; one on the white list gains a fan and gets it', async ({
  user,
  server,
}) => {
  const [page, banned, liked, other] = await Promise.all([
    user(pupil, { path: `/#/tea-profile?userId=${teacher.id}` }),
    user(teacher),
    user(thirdTeacher),
    user(secondTeacher),
  ]);
  await act(page, '+ 黑名单');
  await expect(actions(page)).toHaveText(['- 黑名单']);

  await page.goto(`/#/tea-profile?userId=${thirdTeacher.id}`);
  // Waits for the new name first, so that the number of fans is not read from the profile shown
  // before.
  await expect(heading(page, thirdTeacher.name)).toBeVisible();
  const fans = page.getByText(/^\s*\d+\s*粉丝/);
  // parseInt takes the leading digits and ignores the rest: '12粉丝' gives 12, and after the reload
  // the page must read '13粉丝'.
  const before = parseInt(await fans.innerText());
  await act(page, '+ 粉 丝');
  await expect(actions(page)).toHaveText(['- 粉 丝']);
  await page.reload();
  await expect(fans).toHaveText(`${before + 1}粉丝`);

  // The teachers must be online before the question is asked. Otherwise the banned one would get
  // no offer simply for being away, and the test would prove nothing.
  await expectOnline(server, teacher, secondTeacher, thirdTeacher);
  await ask(server, pupil);
  // Once she has passed it over, it goes to everybody who may have it.
  await buttonWith(liked, '忽略').click();
  await expect(offer(other)).toBeVisible();
  // A count of 0 holds at once, even before offers have gone out. Checking it after the other
  // teacher has hers makes the absence mean something.
  await expect(offer(banned)).toHaveCount(0);

  await page.goto('/#/settings');
  await buttonWith(page, '相互拒绝派单').click();
  await expect(entries(page).first()).toHaveText(teacher.name);
  await act(page, `移除${teacher.name}`);
  // One teacher was added above and removed again, so the list is back at its seeded length.
  await expect(entries(page)).toHaveCount(LISTED.black.length);
  await expect(buttonWith(page, teacher.name)).toHaveCount(0);
});

test('a long list skips nobody after a removal, and pages again after a return', async ({ user, server }) => {
  for (const { id } of PHYSICS_TEACHERS)
    await server.ok(secondPupil.id, 'POST /velko/whitelist/add', { partnerId: id });
  const page = await user(secondPupil, { path: '/#/whitelist' });
  // Scrolls to the end marker to make the list load on, then counts. toPass repeats both steps
  // until all pages are in, and the Set keeps a row shown twice from standing in for a missing
  // one.
  const expectAll = (count: number) =>
    expect(async () => {
      await page.locator('app-list-end').scrollIntoViewIfNeeded();
      expect(new Set(await entries(page).allInnerTexts()).size).toBe(count);
    }).toPass();
  // The first page holds 20 entries; the others come only when the list is scrolled.
  await expect(entries(page)).toHaveCount(20);
  await act(page, `移除${(await entries(page).first().innerText()).trim()}`);
  // 25 entries less the one removed. The removal moves the remaining entries up by one, so a next
  // page fetched from position 20 would miss somebody and the count would stop at 23.
  await expectAll(24);

  await entries(page).last().getByRole('button').first().click();
  await act(page, '- 粉 丝');
  await expect(actions(page)).toHaveText(['+ 粉 丝', '+ 黑名单']);
  await page.locator('app-profile-view').getByRole('button', { name: '返回' }).click();
  await expectRoute(page, '/whitelist');
  // Removing the last entry from within the profile leaves 24 - 1 = 23, which the list must reach
  // by paging again.
  await expectAll(23);
});

test('an address that names nobody says so', async ({ user }) => {
  const page = await user(pupil, { path: null });
  // Both addresses come without an id, and each screen must still appear with its message.
  for (const [path, screen] of [
    ['tea-signing/detail', 'app-answerers-detail'],
    ['stu-profile', 'app-askers-detail'],
  ]) {
    await page.goto(`/#/${path}`);
    await expect(page.locator(screen)).toContainText('未找到该用户');
  }
});

test('on a tablet a list opens its people above itself, whoever the address beneath names', async ({ user }) => {
  const page = await user(pupil, { device: 'tablet', path: `/#/stu-profile?userId=${pupil.id}` });
  await expect(heading(page, pupil.name)).toBeVisible();
  // void drops the result of the call; otherwise evaluate would wait for a promise it returned.
  await page.evaluate(() => void workbench.links.modal('settings'));
  await buttonWith(page, '定向优先派单').click();
  const [{ name }] = LISTED.white;
  await page.getByRole('button', { name, exact: true }).click();
  // The profile beneath has a heading as well, so the name is looked for in the topmost modal.
  await expect(topModal(page).getByRole('heading', { name })).toBeVisible();
  await act(page, '- 粉 丝');
  // actions searches the whole page, including the profile beneath. That one is the pupil's own
  // and adds no buttons, so these two belong to the modal.
  await expect(actions(page)).toHaveText(['+ 粉 丝', '+ 黑名单']);
  await topModal(page).getByRole('button', { name: '关闭' }).click();
  // The list under the closed modal has followed the change made above it, without a reload.
  await expect(entries(page)).toHaveCount(LISTED.white.length - 1);
});

test('the own profile is renamed and invites others; the next profile has none of that', async ({ user }) => {
  const path = `/#/stu-profile?userId=${pupil.id}`;
  // The browser lets the test read the clipboard back only with this permission.
  const page = await user(pupil, { path, permissions: ['clipboard-read'] });
  await Promise.all([expectToast(page, '已复制至您的的剪贴板'), buttonWith(page, '我的推荐码').click()]);
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('8KQ2M7');
  await expect(actions(page)).toHaveCount(0);
  await buttonWith(page, '截屏保存').click();
  await expect(page.getByRole('dialog')).toContainText(/真人滴滴打题！\s*让难题不过夜！/);
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click();

  await buttonWith(page, '修改资料').click();
  // One character is below the minimum of two, so the form refuses it and the old name still
  // stands once the dialog is closed.
  await page.getByLabel('姓名').fill('满');
  await buttonWith(page, '保 存').click();
  await answerAlert(page, { header: '提示', message: '请输入有效的姓名[2-10中文]' }, '确认');
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click();
  await expect(heading(page, pupil.name)).toBeVisible();
  await buttonWith(page, '修改资料').click();
  await page.getByLabel('姓名').fill('<b>满</b>');
  await page.getByLabel('简介').fill('爱几何');
  await buttonWith(page, '保 存').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.reload();
  // The markup must appear as typed, also after a reload: the name is shown as text and not
  // rendered as HTML.
  await expect(heading(page, '<b>满</b>')).toBeVisible();

  await page.goto(`/#/stu-profile?userId=${secondPupil.id}`);
  await expect(actions(page)).toHaveText(['+ 粉 丝', '+ 黑名单']);
  await expect(page.getByRole('button', { name: /修改资料|我的推荐码/ })).toHaveCount(0);
});

test('the own profile as a modal gives way to the referrals of the user’s workspace', async ({ user }) => {
  const page = await user(teacher, { device: 'tablet' });
  await expectRoute(page, '/pad/tea');
  // The function runs in the browser and cannot see variables of the test, so the id is handed
  // over as an argument.
  await page.evaluate((userId) => void workbench.links.modal('teaProfile', { userId }, 'simulator-modal'), teacher.id);
  await buttonWith(page, '推荐新用户可获得佣金').click();
  await expectRoute(page, '/pad/tea/referrals');
  await expect(topModal(page)).toHaveCount(0);
});

test('a face in the task hall opens the asker’s profile', async ({ user }) => {
  for (const device of ['phone', 'tablet'] as const) {
    const page = await user(teacher, { device, path: '/#/task-pool', storage: { currentLabelName: '数学' } });
    await buttonWith(page, `${secondPupil.name}的资料`).click();
    await expect(heading(page, secondPupil.name)).toBeVisible();
    await expect(actions(page)).toHaveText(['+ 粉 丝', '+ 黑名单']);
    // Going back must remove the profile and not just cover it, hence the count of 0 below.
    await page.goBack();
    await expect(page.locator('app-askers-detail')).toHaveCount(0);
    await expectRoute(page, '/task-pool');
  }
});

test('a pupil binds a parent, and the page names only what the server has', async ({ user }) => {
  const page = await user(secondPupil, { path: '/#/settings' });
  const bind = async (account: string, toast: string) => {
    await page.getByLabel('请输入账号').fill(account);
    // The button reads 确认绑定 before the first binding and 更新绑定 afterwards; the pattern lets bind
    // work in both cases.
    await Promise.all([expectToast(page, toast), page.getByRole('button', { name: /(确认|更新)绑定/ }).click()]);
  };
  await buttonWith(page, '关联绑定').click();
  await bind('13899999999', '该账号不存在');
  await expect(page.getByText('如:学生可以绑定家长账号')).toBeVisible();
  await bind(parent.id, '绑定成功');
  await expect(buttonWith(page, '更新绑定')).toBeVisible();
  await bind(teacher.id, '三个月不可修改');
  // The refused change must leave the parent on the page, not the account that was just typed in.
  await expect(page.getByText(`当前绑定${parent.id}`)).toBeVisible();
  await page.reload();
  await expect(page.getByLabel('请输入账号')).toHaveValue(parent.id);
});
