/*
 * Follows a question from the sheet where it is prepared to its end as a taken question, a task or
 * a cancelled search. The first group covers prices, settings, top-ups and what is sent. The
 * second runs the search along a held clock: 60 seconds of dispatching, a dialog that confirms
 * itself after 10 more, then 540 seconds of continued search. Tests move that clock with the
 * function from holdTime and compare the page with the question and wallet stored on the server.
 * Most checks on money rest on the 2 yuan that prepareMaths makes sure of.
 */
import type { Page } from '@playwright/test';
import type { Page as Rows } from '@/records/api-response';
import type { QuestionQueueItem } from '@/records/question';
import { LABELS } from '../../server/seeds/catalogue';
import { addPhoto, askButton, askSheet, holdTime, openAskSheet, posted, tapInSheet, walletOf } from '../support/asking';
import { ask, expectOnline, questionOf } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectAlert, expectRoute, expectToast, test } from '../support/fixtures';
import { control } from '../support/media-workbench';
import { payInSimulation } from '../support/payment';
import { buttonWith, doubleTap } from '../support/screen';

const { pupil, secondPupil, pupilWithoutMoney, blankPupil, teacher, secondTeacher } = PEOPLE;
const RE_ASK = { header: '提问正在派单', message: '是否中止之前派单,重新提问?' };

const setLevel = (page: Page, key: 'ArrowRight' | 'ArrowLeft') => page.getByRole('slider').press(key);
const setBatch = (page: Page, name: string) => page.locator('ion-segment-button', { hasText: name }).click();

/**
 * Leaves the sheet ready to post. Checking the price here also fixes the 2 yuan on which the later
 * wallet sums rely.
 */
async function prepareMaths(page: Page): Promise<void> {
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await addPhoto(page);
  await expect(askButton(page)).toHaveText('2元/每题 呼叫答疑');
}

/** Closes the sheet after the first minute, so that the search goes on unseen. */
async function leaveSearching(page: Page, pass: Awaited<ReturnType<typeof holdTime>>): Promise<void> {
  // The dialog must be showing before the sheet is closed. The last 10 seconds then run out
  // unseen, and the search stands at the start of its 540 seconds.
  await pass(60);
  await expect(buttonWith(page, '确认(10)')).toBeVisible();
  await tapInSheet(page, '关闭');
  await expect(askSheet(page)).toHaveCount(0);
  await pass(10);
}

test.describe('the sheet', () => {
  test('shows the price of each label and setting, and keeps the settings over a reload', async ({ user }) => {
    const page = await user(pupil);
    await openAskSheet(page);
    // The order matters, since each step builds on the one before: the level and the charging by
    // the minute are set on maths, taking it from 2 to 4 and then to 1.5 yuan.
    const steps: [act: () => Promise<void>, price: string][] = [
      [() => tapInSheet(page, '英语'), '包月'],
      [() => tapInSheet(page, '公益辅导'), '公益免费'],
      [() => tapInSheet(page, '数学'), '2元/每题'],
      [() => setLevel(page, 'ArrowRight'), '4元/每题'],
      [() => setBatch(page, '计时'), '1.5元/每分钟'],
    ];
    for (const [act, price] of steps) {
      await act();
      await expect(askButton(page)).toHaveText(`${price} 呼叫答疑`);
    }
    await Promise.all([expectToast(page, '请上传图片后提问'), askButton(page).click()]);

    await page.reload();
    await openAskSheet(page);
    await expect(askButton(page)).toHaveText('1.5元/每分钟 呼叫答疑');
    await expect(askSheet(page)).toContainText(/中级.*按每分钟收费/);
    // The kept settings must not spill over: English shows the lowest level and charging per
    // question, although maths was left at the middle level and by the minute.
    await tapInSheet(page, '英语');
    await expect(askButton(page)).toHaveText('包月 呼叫答疑');
    await expect(askSheet(page)).toContainText(/初级.*按每题收费/);
  });

  test('leads a pupil without labels to them, and one without money through a top-up', async ({ user }) => {
    const [blank, poor] = await Promise.all([user(blankPupil), user(pupilWithoutMoney)]);
    await openAskSheet(blank);
    await tapInSheet(blank, '请定制兴趣标签');
    await expectRoute(blank, '/stu-labels');
    await expect(askSheet(blank)).toHaveCount(0);

    await prepareMaths(poor);
    await askButton(poor).click();
    // Lack of money is noticed before anything is posted: the sheet closes and the deposit page
    // names the missing 2 yuan.
    await expectRoute(poor, '/balance/deposit');
    await expect(poor.getByText('余额不足2元,请充值!')).toBeVisible();
    await expect(askSheet(poor)).toHaveCount(0);
    await buttonWith(poor, '确认充值').click();
    await payInSimulation(poor);
    await expect(buttonWith(poor, '再次充值')).toBeVisible();
    await buttonWith(poor, '返回').click();
    await openAskSheet(poor);
    // The photograph has to survive the way through the deposit page, as the question is posted
    // without adding it again.
    await expect(askSheet(poor).getByAltText('题目')).toBeVisible();
    expect(await posted(poor)).toBeTruthy();
  });

  test('sends the picked answerers who are online, and the chosen channel', async ({ user, server }) => {
    // Only the first teacher gets a page, so of the two answerers picked below one is online and
    // the other offline.
    const [page] = await Promise.all([user(pupil), user(teacher)]);
    await expectOnline(server, teacher);
    const { labelCode } = LABELS.english;
    const data = [teacher, secondTeacher].map(({ id, name }) => ({
      id,
      labelCode,
      state: 'OK',
      answererUserId: id,
      answererName: name,
    }));
    const rows = [{ channelCode: 'C1', channelName: '青禾英语社' }];
    await page.route('**/listAnswerers', (route) => route.fulfill({ json: { code: 200, data } }));
    await page.route('**/channelAsker/search*', (route) => route.fulfill({ json: { code: 200, rows } }));
    // The ask itself is answered with an error. The test needs just the request's body, and this
    // also shows that a failure closes the sheet with the server's message.
    await page.route('**/questions/ask', (route) => route.fulfill({ json: { code: 500, msg: '频道已解散' } }));

    await openAskSheet(page);
    await tapInSheet(page, '英语');
    await buttonWith(page, '签约答主').click();
    await expectRoute(page, new RegExp(`^/tea-signing\\?memId=\\w+&labelCode=${labelCode}&labelName=`));
    await page.goBack();

    await openAskSheet(page);
    await addPhoto(page);
    await buttonWith(page, '陈老师 已签约,在线').click();
    await buttonWith(page, '苏老师 已签约,离线').click();
    await tapInSheet(page, '青禾英语社');
    const [request] = await Promise.all([page.waitForRequest('**/questions/ask'), askButton(page).click()]);
    // Both teachers were picked, yet cfg, a JSON string inside the JSON body, may name only the
    // one online.
    expect(request.postDataJSON()).toMatchObject({ cfg: `{"online":"${teacher.id}"}`, channelCode: 'C1' });
    await expectToast(page, '频道已解散');
    await expect(askSheet(page)).toHaveCount(0);
  });

  test('posts a task with its description, once, and opens its chat', async ({ user, server }) => {
    const [page, before] = await Promise.all([user(pupil), walletOf(server, pupil)]);
    await prepareMaths(page);
    await page.getByLabel('问题描述').fill('第二问不会');
    await tapInSheet(page, '抢答任务');
    await expect(askButton(page)).toHaveText('2元/每题 发布任务');
    await expect(page.getByText('计时')).toHaveCount(0);
    // Both clicks happen in one call inside the page, leaving no time for a disabled button to be
    // drawn between them. The balance below must drop by 2, not 4.
    const id = await posted(page, () => askButton(page).evaluate((it: HTMLElement) => void [it.click(), it.click()]));

    await expectRoute(page, new RegExp(`^/chat\\?questionId=${id}$`));
    await expect(askSheet(page)).toHaveCount(0);
    expect(await questionOf(server, pupil, id)).toMatchObject({ kinds: '1', state: '0', content: '第二问不会' });
    expect(await walletOf(server, pupil)).toMatchObject({ usable: before.usable - 2 });
  });
});

test.describe('a search', () => {
  test('holds the price until it is cancelled; the next one is taken and never published', async ({ user, server }) => {
    const [page, answerer, before] = await Promise.all([
      user(pupil, { clock: true }),
      user(teacher),
      walletOf(server, pupil),
    ]);
    await expectOnline(server, pupil, teacher);
    const pass = await holdTime(page);
    await prepareMaths(page);
    await askButton(page).click();
    await expect(page.getByRole('dialog', { name: '派单' })).toHaveText(/派单中\s*60\s*取消/);
    // The price moves from usable to frozen while the search runs: 200 becomes 198, and frozen
    // grows by 2. Cancelling must restore the whole wallet.
    expect(await walletOf(server, pupil)).toMatchObject({ usable: 198, frozen: before.frozen + 2 });
    await Promise.all([expectToast(page, '派单取消'), tapInSheet(page, '取消')]);
    await expect(askSheet(page)).toHaveCount(0);
    expect(await walletOf(server, pupil)).toEqual(before);

    await prepareMaths(page);
    const id = await posted(page);
    await buttonWith(answerer, '抢 答').click();
    const room = new RegExp(`^/tutor\\?roomId=A${id}&`);
    await Promise.all([expectRoute(page, room), expectRoute(answerer, room)]);
    await expect(askSheet(page)).toHaveCount(0);

    const endings: string[] = [];
    // Records requests that would turn the question into a task or cancel it. Listening starts
    // once the teacher has taken it, so none is expected.
    page.on('request', (request) => /joinQueue|questions\/cancel/.test(request.url()) && endings.push(request.url()));
    // Steps through the three stages a search would have had, 610 seconds in all. The extra second
    // after each lets timers fire that should have been stopped.
    for (const seconds of [60, 10, 540]) {
      await pass(seconds);
      await page.clock.runFor(1000);
    }
    expect(await questionOf(server, pupil, id)).toMatchObject({ kinds: '0', state: '1' });
    expect(endings).toEqual([]);
  });

  test('that finds nobody becomes a task, also with the sheet long closed', async ({ user, server }) => {
    const page = await user(pupil, { clock: true });
    await expectOnline(server, pupil);
    const pass = await holdTime(page);
    await prepareMaths(page);
    const id = await posted(page);
    await expect(page.getByRole('heading', { name: '通知Zefo上线中' })).toBeVisible();
    await expect(page.locator('ion-alert')).toHaveCount(0);

    await pass(60);
    await expect(page.getByRole('dialog', { name: '任务指派' })).toContainText('确认(10)');
    // Nobody answers the dialog, so it confirms itself and the countdown starts at 540 seconds,
    // shown as 9 minutes.
    await pass(10);
    await expect(buttonWith(page, '9分0秒')).toBeVisible();
    await pass(1);
    await expect(buttonWith(page, '8分59秒')).toBeVisible();
    // Changing the sheet now must affect only the next question. The running one still ends as a
    // task, which a switch to minutes would otherwise prevent.
    await tapInSheet(page, '删除图片');
    await setBatch(page, '计时');
    await tapInSheet(page, '关闭');
    // Declining to abort keeps the search alive, and the test then leaves the sheet for another
    // route.
    await answerAlert(page, { header: '提问正在派单', message: '是否中止派单?' }, '取消');
    await tapInSheet(page, '添加标签');
    await expectRoute(page, '/stu-labels');

    // One second of the 540 has already passed, so 539 reach the end exactly. The chat must open
    // from whatever page she is on.
    await pass(539);
    await expectRoute(page, new RegExp(`^/chat\\?questionId=${id}$`));
    await expect(page.getByText('待接单')).toBeVisible();
    expect(await questionOf(server, pupil, id)).toMatchObject({ kinds: '1', state: '0' });
  });

  test('becomes a task also when her phone sleeps until long after it, once and for one price', async ({
    user,
    server,
  }) => {
    const page = await user(pupil, { clock: true });
    await expectOnline(server, pupil);
    const pass = await holdTime(page);
    const { frozen } = await walletOf(server, pupil);
    await prepareMaths(page);
    // The second question is asked directly on the server and has no page in this test to look
    // after it.
    const [id, another] = [await posted(page), await ask(server, secondPupil)];
    await leaveSearching(page, pass);
    await server.crash(20 * 60_000);
    // Once the other question has reached this state, the server has dealt with overdue searches
    // while the pupil's page still stood still. Only then does her clock move on.
    await expect.poll(async () => (await questionOf(server, secondPupil, another)).state).toBe('-1');

    await pass(19 * 60);
    await expectRoute(page, new RegExp(`^/chat\\?questionId=${id}$`));
    // The large page size keeps her question from being overlooked on a later page of the hall.
    const hall = `GET /velko/questionsQueue/find?labelCode=${LABELS.maths.labelCode}&pageSize=100` as const;
    const { rows } = await server.ok<Rows<QuestionQueueItem>>(teacher.id, hall);
    // Neither the server nor the waking page may add it a second time, and the price must be
    // frozen once: 2 yuan, not 4.
    expect(rows.filter(({ questionId }) => questionId === id)).toHaveLength(1);
    expect((await walletOf(server, pupil)).frozen).toBeCloseTo(frozen + 2);
  });

  test('asks before "back" leaves it, also in a sheet that was opened later', async ({ user, server }) => {
    const [page, before] = await Promise.all([user(pupil, { clock: true }), walletOf(server, pupil)]);
    const pass = await holdTime(page);
    // Going back raises the question whether to abort, so each use has to say how it is answered.
    const goBack = (answer: string) =>
      page.goBack().then(() => answerAlert(page, { header: '提问正在派单', message: '是否中止派单?' }, answer));
    await prepareMaths(page);
    await posted(page);
    await expect(page.getByRole('timer')).toHaveText('60');
    await goBack('取消');
    await leaveSearching(page, pass);
    await openAskSheet(page);
    // A trial click checks that the button can be pressed without pressing it, which proves that
    // the new sheet has picked up the running search.
    await buttonWith(page, '9分0秒').click({ trial: true });
    await goBack('确认');
    await expect(askSheet(page)).toHaveCount(0);
    expect(await walletOf(server, pupil)).toEqual(before);
  });

  test('that becomes a task leaves the photograph of the next question alone', async ({ user, server }) => {
    const page = await user(pupil, { clock: true });
    const pass = await holdTime(page);
    await prepareMaths(page);
    const first = await posted(page);
    await expect(page.getByRole('timer')).toHaveText('60');
    await leaveSearching(page, pass);
    await prepareMaths(page);
    await askButton(page).click();
    // The alert stays unanswered on purpose, so that the first search can end beneath it.
    const alert = await expectAlert(page, RE_ASK);

    await pass(540);
    // With the old search over there is nothing left to abort. The alert goes away by itself, and
    // the second question can be posted with the photograph already on the sheet.
    await expect(alert).toHaveCount(0);
    const next = await posted(page);
    const questions = await Promise.all([first, next].map((id) => questionOf(server, pupil, id)));
    expect(questions).toMatchObject([
      { kinds: '1', state: '0' },
      { kinds: '0', state: '0' },
    ]);
  });

  // Each entry gives the way of charging and what happens when the first minute is over. Per
  // question, the pupil picks cancellation in the dialog; per minute, there is no choice and just
  // a toast.
  const CANCELLED_AT_THE_END = {
    'as chosen': {
      batch: '计件',
      goOn: (page: Page) => tapInSheet(page, '到期，取消订单').then(() => tapInSheet(page, '确认(10)')),
    },
    'when priced per minute': { batch: '计时', goOn: (page: Page) => expectToast(page, '9分钟内持续派单中,请留意') },
  };
  for (const [name, { batch, goOn }] of Object.entries(CANCELLED_AT_THE_END)) {
    test(`is cancelled at its end ${name}`, async ({ user, server }) => {
      const page = await user(pupil, { clock: true });
      const pass = await holdTime(page);
      await prepareMaths(page);
      await setBatch(page, batch);
      const id = await posted(page);
      await expect(page.getByRole('timer')).toHaveText('60');
      await pass(60);
      await goOn(page);
      await expect(buttonWith(page, '9分0秒')).toBeVisible();
      // No 10 seconds are passed in between, because the dialog is either confirmed at once or
      // never shown. The end therefore comes 600 seconds after posting.
      await pass(540);
      await expectToast(page, '派单取消');
      await expect(askSheet(page)).toHaveCount(0);
      expect(await questionOf(server, pupil, id)).toMatchObject({ state: '-2' });
    });
  }

  test('asks again at the same price when its dialogs are answered by double taps', async ({ user, server }) => {
    const page = await user(pupil, { clock: true });
    const pass = await holdTime(page);
    await prepareMaths(page);
    const first = await posted(page);
    await expect(page.getByRole('timer')).toHaveText('60');
    await pass(60);
    // Beneath lie "计时" and the level.
    await doubleTap(buttonWith(page, '确认(10)'), 0.75);
    await askButton(page).click();
    const alert = await expectAlert(page, RE_ASK);
    // The second tap must neither post another question nor hit a control under the closing alert.
    const second = await posted(page, () => doubleTap(alert.getByRole('button', { name: '确认' })));
    await expect(askButton(page)).toHaveText('2元/每题 呼叫答疑');
    const questions = await Promise.all([first, second].map((id) => questionOf(server, pupil, id)));
    // Equal charging and level on both questions show that no stray tap changed the settings on
    // the way.
    expect(questions.map(({ batch, answererLevel }) => [batch, answererLevel])).toEqual([
      ['0', 1],
      ['0', 1],
    ]);
  });

  test('gives way to a new question, also after a reload: one stays open, one price frozen', async ({
    user,
    server,
  }) => {
    const [page, before] = await Promise.all([user(pupil, { clock: true }), walletOf(server, pupil)]);
    const pass = await holdTime(page);
    // Handed to posted as its action, since a new question goes out only after the alert has been
    // confirmed.
    const askAgain = async () => {
      await askButton(page).click();
      await answerAlert(page, RE_ASK, '确认');
    };
    await prepareMaths(page);
    const first = await posted(page);
    await expect(page.getByRole('timer')).toHaveText('60');
    await pass(60);
    await expect(buttonWith(page, '确认(10)')).toBeVisible();
    const second = await posted(page, askAgain);
    await expect(page.getByRole('timer')).toHaveText('60');

    await page.reload();
    // The held clock has not moved, so the restored search must still show its full 60 seconds.
    await expect(page.getByRole('timer')).toHaveText('60');
    await pass(60);
    await pass(10);
    await expect(buttonWith(page, '9分0秒')).toBeVisible();
    await addPhoto(page);
    const third = await posted(page, askAgain);
    const questions = await Promise.all([first, second, third].map((id) => questionOf(server, pupil, id)));
    // Each new question cancels the one before. Three were asked at 2 yuan, but the 4 of the
    // cancelled ones are released and only 2 stay frozen.
    expect(questions.map(({ state }) => state)).toEqual(['-2', '-2', '0']);
    expect(await walletOf(server, pupil)).toMatchObject({ usable: 198, frozen: before.frozen + 2 });
  });

  test('with a photograph from the camera uses a free try, and gives it back when cancelled after a reload', async ({
    user,
    server,
  }) => {
    const page = await user(secondPupil, { permissions: ['camera'], clock: true });
    const before = await walletOf(server, secondPupil);
    // The clock is held but never advanced, so the search cannot leave its first minute during the
    // reload.
    await holdTime(page);
    await openAskSheet(page);
    await tapInSheet(page, '拍照');
    await page.locator('app-camera').getByRole('button', { name: '拍照' }).click();
    await control(page, '裁剪').click();
    await expect(page.getByAltText('题目')).toBeVisible();
    await posted(page);
    // Comparing the whole wallet shows that one try was used and no money was touched. After the
    // cancellation it must equal the first reading, with the try returned.
    expect(await walletOf(server, secondPupil)).toEqual({ ...before, tryCount: before.tryCount - 1 });
    await page.reload();
    await Promise.all([expectToast(page, '派单取消'), tapInSheet(page, '取消')]);
    await expect(askSheet(page)).toHaveCount(0);
    expect(await walletOf(server, secondPupil)).toEqual(before);
  });
});
