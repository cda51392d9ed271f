/*
 * Sends chat messages to a user who is busy elsewhere in the app and checks that a toast tells her
 * without disturbing the page she is on. `write` first stores the text in the chat and then sends
 * the notice that raises the toast, whose 查看 button leads to the chat. What happens on the way
 * depends on the page: a typed amount is still there afterwards, unsaved feedback asks before it
 * is left, and a goods draft is kept. Each test waits until the server counts the receiver as
 * online before anything is sent.
 */
import { TASKS } from '../../server/seeds/task-table';
import { chatPath, messages, postTask, say, storeText } from '../support/chat';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import type { LocalServer } from '../support/local-server';
import { press } from '../support/screen';
import { questionRows } from '../support/workspace';

const { pupil, secondPupil, teacher } = PEOPLE;
const NEWS = '您收到一条新消息';

/** The teacher writes to her in their task's chat. */
async function write(server: LocalServer, questionId: string, text: string): Promise<void> {
  // The text is stored before the notice goes out, so a page that reacts to the notice at once
  // already finds the message.
  await storeText(server, teacher, questionId, text);
  // `data` is itself a JSON string inside the JSON body, so it is serialised separately.
  const notice = { to: pupil.id, data: JSON.stringify({ type: 'chat', questionId }) };
  await server.ok(teacher.id, 'POST /system/oss/sendPtpMessage', notice);
}

test('a message takes nobody off the deposit page, lets taps through, and leads to its chat', async ({
  user,
  server,
}) => {
  const questionId = await postTask(server, pupil, teacher);
  const page = await user(pupil, { path: '/#/phone/mine' });
  await page.evaluate(() => workbench.links.go('deposit'));
  await page.getByLabel('充值金额').fill('250');
  await expectOnline(server, pupil);
  await write(server, questionId, '看一下第三步');
  await expectToast(page, NEWS);
  await expectRoute(page, '/balance/deposit');
  await expect(page.getByLabel('充值金额')).toHaveValue('250');
  // A trial click makes all the checks of a real one without clicking. It fails if the toast's
  // layer catches the pointer over the heading.
  await page.locator('app-deposit h1').click({ trial: true });

  await press(page.locator('ion-toast'), '查看');
  await expect(messages(page)).toContainText(['看一下第三步']);
  // The deposit page lay beneath the chat all the time, so going back must show the amount as
  // typed.
  await press(page, '返回');
  await expect(page.getByLabel('充值金额')).toHaveValue('250');
});

test('a replay plays on under a message', async ({ user, server }) => {
  const questionId = await postTask(server, pupil, teacher);
  const page = await user(pupil, { path: `/#/replay?key=${TASKS.answered.id}` });
  // Starts from a single digit so that the later wait for two digits means progress: a replay that
  // stopped at the message, say at 7秒, would never show 10秒.
  await expect(page.getByRole('timer')).toHaveText(/^[2-9]秒$/);
  await expectOnline(server, pupil);
  await write(server, questionId, '看完告诉我');
  await expectToast(page, NEWS);
  await expect(page.getByRole('timer')).toHaveText(/^\d\d秒$/);
  await expectRoute(page, '/replay');
});

test('on a tablet the page under a modal stays, its list marks the message, and what is written is asked for', async ({
  user,
  server,
}) => {
  // The two are posted one after the other and the older is kept, so the message belongs to a
  // question that is not the latest.
  const [questionId] = [await postTask(server, pupil, teacher), await postTask(server, pupil, teacher)];
  const page = await user(pupil, { device: 'tablet' });
  // Either text will do as a sign that the workspace is filled; `first()` is needed because both
  // may be there, and a locator matching two elements would fail.
  await expect(messages(page).or(page.getByText('第二问怎么做？')).first()).toBeVisible();
  await expectOnline(server, pupil);
  const unread = questionRows(page).getByRole('img', { name: '有未读消息' });
  // The seeded one: the marks come after the rows.
  await expect(unread).toHaveCount(1);
  // `void` discards what `open` returns, so `evaluate` comes back at once instead of waiting for a
  // promise tied to the modal.
  await page.evaluate(() => void workbench.links.open('feedback'));
  await topModal(page).getByRole('textbox').first().fill('字太小');
  await write(server, questionId, '还在吗');
  await expectToast(page, NEWS);
  await expectRoute(page, '/pad/stu');

  await press(page.locator('ion-toast'), '查看');
  // Declining keeps the modal and its text, and the message stays unread. That is why two marks
  // are counted after closing: the seeded one and this one.
  await answerAlert(page, { message: '填写的内容尚未保存，确认离开吗?' }, '取消');
  await expect(topModal(page).getByRole('textbox').first()).toHaveValue('字太小');
  await press(topModal(page), '关闭');
  await expect(unread).toHaveCount(2);

  // This time nothing is written in the form, so 查看 leads to the chat without asking.
  await page.evaluate(() => void workbench.links.open('feedback'));
  await expect(topModal(page).getByRole('textbox').first()).toBeVisible();
  await write(server, questionId, '在的话回一声');
  await press(page.locator('ion-toast'), '查看');
  await expectRoute(page, '/chat');
});

test('a half-written goods, which is kept, is left for a message without a question', async ({ user, server }) => {
  const questionId = await postTask(server, pupil, teacher);
  const page = await user(pupil);
  const open = () => page.evaluate(() => void workbench.links.modal('goodsEdit', {}, 'fullscreen-modal'));
  const title = page.getByLabel('标题', { exact: true });
  await expectOnline(server, pupil);
  await open();
  await title.fill('写了一半');
  await write(server, questionId, '还在吗');
  await press(page.locator('ion-toast'), '查看');
  await expectRoute(page, '/chat');
  // Unlike the feedback, the draft was left without an alert. It is opened anew here, so the title
  // must come from what was kept.
  await page.goBack();
  await open();
  await expect(title).toHaveValue('写了一半');
});

test('whoever only looks on can’t open the chat on the asker’s phone', async ({ user, server }) => {
  const [page, onlooker] = await Promise.all([
    user(pupil, { path: '/#/phone/mine' }),
    user(secondPupil, { path: chatPath(TASKS.held.id) }),
  ]);
  // The message comes from a pupil who neither asked nor answers the question. The asker is still
  // told of it, and her page must not move.
  await expectOnline(server, pupil);
  await say(onlooker, '我也想知道');
  await expectToast(page, NEWS);
  await expectRoute(page, '/phone/mine');
});
