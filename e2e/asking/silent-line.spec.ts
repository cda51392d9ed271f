import type { Page as Rows } from '@/records/api-response';
import type { ListedQuestion } from '@/records/question';
import { addPhoto, askButton, openAskSheet, tapInSheet, walletOf } from '../support/asking';
import { messages, textBox } from '../support/chat';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { press } from '../support/screen';
import { holdRequests } from '../support/weak-line';

const { pupil } = PEOPLE;

test('a task, its reward and a message come about once, though the first try arrives after the second', async ({
  user,
  server,
}) => {
  const page = await user(pupil, { clock: true });
  const countQuestions = async () =>
    (await server.ok<Rows<ListedQuestion>>(pupil.id, 'GET /velko/questions/asker')).total;
  const [count, { usable }] = [await countQuestions(), await walletOf(server, pupil)];

  /** Taps, waits for the app to give up on a silent line, taps again, and lets the first request arrive at last. */
  async function tryTwice(address: string, tap: () => Promise<void>, expectDone: () => Promise<void>): Promise<void> {
    const line = await holdRequests(page, address, { times: 1 });
    await tap();
    await line.met;
    await Promise.all([expectToast(page, '访问超时'), page.clock.runFor(8000)]);
    await tap();
    await expectDone();
    await line.mend();
  }

  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await addPhoto(page);
  await tapInSheet(page, '抢答任务');
  await tryTwice(
    '**/questionsQueue/apply',
    () => askButton(page).click(),
    () => expectRoute(page, /^\/chat\?questionId=/),
  );

  await press(page, '加赏');
  await tryTwice(
    '**/questionsQueue/reward',
    async () => {
      await page.getByRole('button', { name: /加赏\s*4\s*元/ }).click();
      await answerAlert(page, { header: '加赏确认' }, '确认');
    },
    () => expectToast(page, '追加赏金成功'),
  );

  await textBox(page).fill('在吗');
  await tryTwice(
    '**/questionsChat/push',
    () => press(page, '发送'),
    () => expect(textBox(page)).toHaveValue(''),
  );

  await page.reload();
  await expect(messages(page)).toHaveText([/在吗/]);
  await expect(page.getByText('赏金 4 元')).toBeVisible();
  expect(await countQuestions()).toBe(count + 1);
  expect((await walletOf(server, pupil)).usable).toBe(usable - 6);
});
