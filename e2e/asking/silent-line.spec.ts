/*
 * Makes requests arrive late or not at all, and checks that repeating them neither doubles nor
 * mixes up anything. In the first test the page gives up on a held request, sends it again, and
 * the held one arrives last. In the second the pupil's phone is cut off while her tablet already
 * searches for a teacher. The number of questions and the wallet, read beforehand, are the measure
 * in the end.
 */
import type { Page as Rows } from '@/records/api-response';
import type { ListedQuestion } from '@/records/question';
import { addPhoto, askButton, openAskSheet, posted, tapInSheet, walletOf } from '../support/asking';
import { messages, textBox } from '../support/chat';
import { connectPushes, questionOf } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { press } from '../support/screen';
import { holdRequests } from '../support/weak-line';

const { pupil, teacher } = PEOPLE;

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
    // Only the first request is held, so the second tap goes straight through.
    const line = await holdRequests(page, address, { times: 1 });
    await tap();
    await line.met;
    // The page's clock is driven by hand: eight seconds go by at once, and the toast is awaited
    // from before they do.
    await Promise.all([expectToast(page, '访问超时'), page.clock.runFor(8000)]);
    await tap();
    await expectDone();
    // Released only after the second try has shown its result, which makes the first one the later
    // arrival.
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
    () => expect(messages(page)).toHaveText([/在吗/]),
  );

  await page.reload();
  // After a reload the messages come from the server, so a second copy made by the late request
  // would show here.
  await expect(messages(page)).toHaveText([/在吗/]);
  await expect(page.getByText('赏金 4 元')).toBeVisible();
  expect(await countQuestions()).toBe(count + 1);
  // 2 for the task and 4 for the reward, so 20 would become 14. A reward counted twice would leave
  // 10.
  expect((await walletOf(server, pupil)).usable).toBe(usable - 6);
});

test('a question asked over a dead line is not taken for her tablet’s search, and goes out once the line is back', async ({
  user,
  server,
  newLine,
}) => {
  const line = await newLine();
  const [phone, tablet] = await Promise.all([
    user(pupil, { baseURL: line.url, clock: true }),
    user(pupil, { device: 'tablet', permissions: ['camera', 'microphone'] }),
  ]);
  // Read before either device asks, so the sum at the end covers both questions.
  const { usable } = await walletOf(server, pupil);
  // With nobody online an alert would say so on both devices.
  const device = await connectPushes(server, teacher.id);
  await press(tablet, '开始提问', '无图');
  const tabletsId = await posted(tablet, () => press(tablet, '开始提问'));

  await openAskSheet(phone);
  await tapInSheet(phone, '数学');
  await addPhoto(phone);
  line.fallSilent();
  for (let tries = 0; tries < 2; tries++) {
    // The request must be out before the clock moves, or the time would pass with nothing waiting
    // for an answer. Both tries end without a question, as the phone can't learn whether a search
    // is going on.
    await Promise.all([phone.waitForRequest(/questions\/asker/), askButton(phone).click()]);
    await Promise.all([expectToast(phone, '无法确认'), phone.clock.runFor(8000)]);
  }
  line.comeBack();
  // Now the phone hears of the tablet's search and asks whether to stop it. `posted` is given both
  // steps, because the question goes out only after the confirmation.
  const id = await posted(phone, async () => {
    await askButton(phone).click();
    await answerAlert(phone, { header: '提问正在派单', message: '是否中止之前派单,重新提问?' }, '确认');
  });
  await expect(phone.getByRole('timer')).toBeVisible();
  expect(await questionOf(server, pupil, tabletsId)).toMatchObject({ state: '-2' });
  expect(await questionOf(server, pupil, id)).toMatchObject({ state: '0' });
  // Two questions were asked, but the stopped one costs nothing in the end: only 2 are gone.
  expect((await walletOf(server, pupil)).usable).toBe(usable - 2);
  await device.endAsync();
});
