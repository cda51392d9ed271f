/*
 * Follows tasks through the buttons of their chat: adding a reward, cancelling, rating, giving
 * back and explaining anew. Tasks are either posted fresh or taken from the seeds; the pages do
 * the pressing, while money and replies are read from the server beside them. Balances are
 * compared with one read at the start of the test, so the sums don't depend on what was seeded.
 * Double clicks stand where a second request would charge or pay twice.
 */
import type { Data } from '@/records/api-response';
import type { UserBalance } from '@/records/finance';
import { TASKS } from '../../server/seeds/task-table';
import { chatPath, postTask, say, storeText } from '../support/chat';
import { expectOnline, type Person } from '../support/dispatch';
import { RECORDING_TABLET, replyTo, startRecording, stopRecording } from '../support/explanation';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import type { LocalServer } from '../support/local-server';
import { press } from '../support/screen';
import { chooseLabel, questionRows } from '../support/workspace';

const { pupil, teacher } = PEOPLE;
const CANCEL = { header: '操作确认', message: '您确认取消此单吗?' };
const REWARD = { header: '加赏确认', message: '您确认追加此金额的奖金吗?' };

async function usableOf(server: LocalServer, { id }: Person): Promise<number> {
  return (await server.ok<Data<UserBalance>>(id, 'GET /velko/finance/loadUserBalance')).data.usable;
}

test('a pupil adds a reward, cancels, and has all her money back', async ({ user, server }) => {
  const before = await usableOf(server, pupil);
  const page = await user(pupil, { path: chatPath(await postTask(server, pupil)) });
  await expect(page.getByText('待接单')).toBeVisible();
  await expect(page.getByText('重赏之下必有勇夫')).toBeHidden();

  await press(page, '加赏');
  await page.getByRole('slider', { name: '加赏金额' }).press('ArrowRight');
  await page.getByRole('button', { name: /加赏\s*5\s*元/ }).click();
  await answerAlert(page, REWARD, '取消');
  await expect(page.getByText('追加赏金')).toBeHidden();

  await press(page, '加赏');
  // The dialog opens at 4 again, not at the 5 that was refused. The double click must charge once.
  await page.getByRole('button', { name: /加赏\s*4\s*元/ }).dblclick();
  await answerAlert(page, REWARD, '确认');
  await expectToast(page, '追加赏金成功');
  await expect(page.getByText('赏金 4 元')).toBeVisible();
  // The balance was read before the task was posted, so the 6 are 2 for the task and 4 for the
  // reward. A reward charged twice would make it 10.
  expect(await usableOf(server, pupil)).toBe(before - 6);

  await press(page, '取消');
  await answerAlert(page, CANCEL, '确认');
  await expectToast(page, '取消成功');
  await expect(page.getByRole('button', { name: /取消|加赏/ })).toHaveCount(0);
  expect(await usableOf(server, pupil)).toBe(before);

  await page.goto(chatPath(TASKS.open.id));
  await page.getByText('重赏之下必有勇夫').click();
  await expect(page.getByText('加赏可吸引更多Zefo哦')).toBeVisible();
  // Going back closes only the dialog; the chat beneath it stays open.
  await page.goBack();
  await expect(page.getByText('加赏可吸引更多Zefo哦')).toBeHidden();
  await expect(page.getByText('重赏之下必有勇夫')).toBeVisible();
});

test('a pupil rates the answer while the teacher writes, and he is paid once', async ({ user, server }) => {
  const before = await usableOf(server, teacher);
  const path = chatPath(TASKS.answered.id);
  const [page, answerer] = await Promise.all([user(pupil, { path }), user(teacher, { path })]);
  await expectOnline(server, pupil, teacher);
  const box = page.getByPlaceholder('请输入评价描述...');
  await press(page, '评价');
  await box.fill('好'.repeat(77));

  // The wait is set up before the message is sent, or a quick answer could be missed. Once the
  // message is marked as read, the page has dealt with it, and the half-written rating must have
  // survived that.
  const markedRead = page.waitForResponse('**/questionsQueue/setRead');
  await say(answerer, '记得评价哦');
  await markedRead;
  await expect(box).toHaveValue('好'.repeat(77));
  await press(page, '提交评价');
  await expectToast(page, '评价过长，请减少字数');

  await box.press('Backspace');
  await expect(box).toHaveValue('好'.repeat(76));
  // Who has closed the dialog sees the words again, and writes others.
  await press(page, '关闭', '评价');
  await expect(box).toHaveValue('好'.repeat(76));
  // Typing replaces the 76 old characters instead of adding to them.
  await box.pressSequentially('讲得很清楚');
  await expect(box).toHaveValue('讲得很清楚');
  await page.getByRole('button', { name: '提交评价' }).dblclick();
  await expectToast(page, '评价成功');
  await expect(page.getByRole('button', { name: /评价/ })).toHaveCount(0);
  // One rating pays 2; if both clicks counted, it would be 4.
  await expect.poll(() => usableOf(server, teacher)).toBe(before + 2);

  await press(page, '答疑完毕,点击查看...');
  await expectRoute(page, new RegExp(`^/replay\\?key=${TASKS.answered.id}$`));
});

test('a teacher gives a task back, and can no longer record for it', async ({ user }) => {
  const path = chatPath(TASKS.held.id);
  const page = await user(teacher, { path });
  await expect(page.getByRole('button', { name: '讲解', exact: true })).toBeVisible();
  await press(page, '撤消');
  await answerAlert(page, CANCEL, '确认');
  await expectToast(page, '取消成功');
  await expect(page.getByText('已实名认证 请文明交流')).toBeVisible();
  await expect(page.getByRole('button', { name: /讲解|正在答疑/ })).toHaveCount(0);
  // The pupil's page is opened only now, so what it shows was loaded after the task was given
  // back.
  await expect((await user(pupil, { path })).getByText('待接单')).toBeVisible();
});

test('asked more about a task, he explains it anew once he has agreed to replace the first, and she finds that marked', async ({
  user,
  server,
}) => {
  const { id } = TASKS.answered;
  // Kept to tell the recordings apart: after the refused replacement the server must still name
  // this one.
  const { voiceUrl } = await replyTo(server, id);
  await storeText(server, pupil, id, '第二步是怎么来的？');
  const tablet = await user(teacher, { ...RECORDING_TABLET, path: chatPath(id) });
  await press(tablet, '讲解');
  await startRecording(tablet);
  await stopRecording(tablet);
  const replacement = { header: '提示', message: '再次提交将替换之前的讲解，确认吗？' };
  await press(tablet, '保存提交');
  await answerAlert(tablet, replacement, '取消');
  expect((await replyTo(server, id)).voiceUrl).toBe(voiceUrl);
  await press(tablet, '保存提交');
  await answerAlert(tablet, replacement, '确认');
  await expectRoute(tablet, '/chat');

  const she = await user(pupil, { device: 'tablet' });
  await chooseLabel(she, '物理');
  // The filter is evaluated anew at each use, so the count of zero below means that the mark has
  // gone, not the row.
  const marked = questionRows(she).filter({ has: she.getByRole('img', { name: '有未读消息' }) });
  await marked.click();
  await expect(she.locator('chat-question')).toContainText('第二步是怎么来的？');
  await expect(marked).toHaveCount(0);
  // The address is read after the replacement and the wait set up before the click, so playing the
  // first recording would not satisfy it.
  const played = she.waitForRequest((await replyTo(server, id)).voiceUrl);
  await she.getByText('答疑完毕,点击查看...').click();
  await played;
});
