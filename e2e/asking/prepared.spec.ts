/*
 * Checks that what a pupil puts into the ask sheet stays there until it is asked or given up.
 * `prepare` fills the sheet, and `expectPrepared` opens it again and compares it with the same
 * `WORDS`, leaving it open for the next step. Between the two, the tests leave the sheet by
 * payment, the back button, other pages, a change of user or a failed request. The wallet, read
 * before and after, shows that a question is paid once.
 */
import type { Page } from '@playwright/test';
import { addPhoto, askButton, askSheet, holdTime, openAskSheet, posted, tapInSheet, walletOf } from '../support/asking';
import { QUESTION_PHOTO, questionOf } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { changeUser } from '../support/login';
import { control, speakLongEnough } from '../support/media-workbench';
import { payInSimulation } from '../support/payment';
import { buttonWith, press } from '../support/screen';
import { dropRequests, holdRequests, loseAnswers } from '../support/weak-line';

const { pupil, pupilWithoutMoney, secondPupil } = PEOPLE;
const WORDS = '第二问不会';
const SEARCHES = '**/velko/questions/asker*';

const words = (page: Page) => askSheet(page).getByLabel('问题描述');
const photo = (page: Page) => askSheet(page).getByAltText('题目');

async function prepare(page: Page): Promise<void> {
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  await addPhoto(page);
  await words(page).fill(WORDS);
}

/** Opens the sheet again, and waits until it shows this. */
async function expectPrepared(page: Page, isThere: boolean): Promise<void> {
  await openAskSheet(page);
  await expect(words(page)).toHaveValue(isThere ? WORDS : '');
  // `Number(true)` is 1 and `Number(false)` is 0, so this asks for exactly one photograph or for
  // none.
  await expect(photo(page)).toHaveCount(Number(isThere));
}

test('photograph, note and words wait for the money, and are asked once', async ({ user, server }) => {
  const page = await user(pupilWithoutMoney, { permissions: ['microphone'], clock: true });
  await openAskSheet(page);
  await tapInSheet(page, '数学');
  // The picture is chosen before the note is spoken and cropped after it, so the recording runs
  // while the crop is still open.
  await askSheet(page).getByLabel('相册').setInputFiles(QUESTION_PHOTO);
  await speakLongEnough(page);
  await control(page, '裁剪').click();
  await expect(photo(page)).toBeVisible();
  await words(page).fill(WORDS);
  await askButton(page).click();
  await expectRoute(page, '/balance/deposit');
  await buttonWith(page, '确认充值').click();
  await payInSimulation(page);
  await expect(buttonWith(page, '再次充值')).toBeVisible();
  await press(page, '返回');

  // Read after the deposit and before the question, so that the difference of 2 further down is
  // the price of the question alone.
  const before = await walletOf(server, pupilWithoutMoney);
  await expectPrepared(page, true);
  // The length of the spoken note, from one to nine seconds. A note that came back empty as 0:00
  // would not match.
  await expect(askSheet(page).getByText(/^0:0[1-9]$/)).toBeVisible();
  const id = await posted(page);
  expect(await questionOf(server, pupilWithoutMoney, id)).toMatchObject({
    imgUrl: expect.stringContaining('/velko-images/'),
    voiceUrl: expect.stringContaining('/velko-voices/'),
    content: WORDS,
  });
  expect(await walletOf(server, pupilWithoutMoney)).toMatchObject({ usable: before.usable - 2 });

  // The wait for the toast starts together with the tap, as a toast that is gone again can't be
  // found afterwards.
  await Promise.all([expectToast(page, '派单取消'), tapInSheet(page, '取消')]);
  await expect(askSheet(page)).toHaveCount(0);
  await expectPrepared(page, false);
});

test('what is prepared outlasts every way out of the sheet but ×, and no login', async ({ user, server }) => {
  const page = await user(pupil);
  // The request that follows the crop goes to the port after the server's own. Holding it keeps
  // the photograph on its way while the sheet is left.
  const slow = await holdRequests(page, `http://127.0.0.1:${server.port + 1}/`);
  await openAskSheet(page);
  await words(page).fill(WORDS);
  await askSheet(page).getByLabel('相册').setInputFiles(QUESTION_PHOTO);
  await control(page, '裁剪').click();
  await slow.met;
  await page.goBack();
  await expect(askSheet(page)).toHaveCount(0);
  // The request ends while the sheet is closed, and the photograph must still be there when it
  // opens again.
  await slow.mend();
  await expectPrepared(page, true);
  await tapInSheet(page, '新增');
  await expectRoute(page, /^\/channels\/search/);
  await page.goBack();
  await expectPrepared(page, true);

  await tapInSheet(page, '关闭');
  await expect(askSheet(page)).toHaveCount(0);
  await expectPrepared(page, false);
  // `expectPrepared` has left the sheet open, and `prepare` wants to open it itself.
  await tapInSheet(page, '关闭');

  await prepare(page);
  await changeUser(page, server, secondPupil);
  await expectPrepared(page, false);
});

test('a question whose answer was lost is paid once, also from the next sheet', async ({ user, server }) => {
  const [page, before] = await Promise.all([user(pupil), walletOf(server, pupil)]);
  await prepare(page);
  // The order of these two routes matters: Playwright tries the newest matching route first. The
  // pass below lets one search through and is then used up, so later ones are dropped until
  // `lists.mend()`.
  const lists = await dropRequests(page, SEARCHES);
  // Only who knows that no other device searches can ask at all.
  await page.route(SEARCHES, (route) => route.continue(), { times: 1 });
  const answers = await loseAnswers(page, '**/questions/ask');
  await Promise.all([expectToast(page, '请求失败'), askButton(page).click()]);
  // Leaving for the labels closes this sheet, so that the second try comes from a new one.
  await tapInSheet(page, '添加标签');
  await expectRoute(page, '/stu-labels');
  await Promise.all([lists.mend(), answers.mend()]);
  await page.goBack();
  await expectPrepared(page, true);
  await askButton(page).click();
  await expect(page.getByRole('dialog', { name: '派单' })).toBeVisible();
  // Two tries, one payment: with 100 before, 98 must be left and not 96.
  expect(await walletOf(server, pupil)).toMatchObject({ usable: before.usable - 2 });
});

test('what is changed after a question was asked is kept for the next one', async ({ user }) => {
  const page = await user(pupil, { clock: true });
  // The page's clock now moves only through `pass`: 60 takes the search from its first "60" to the
  // button "确认(10)".
  const pass = await holdTime(page);
  await prepare(page);
  await posted(page);
  await expect(page.getByRole('timer')).toHaveText('60');
  await pass(60);
  await press(page, '确认(10)');
  await words(page).fill('第三问也不会');
  await tapInSheet(page, '添加标签');
  await expectRoute(page, '/stu-labels');
  await page.goBack();
  await openAskSheet(page);
  // `expectPrepared` can't be used here, since it compares with `WORDS`, which went out with the
  // question before.
  await expect(words(page)).toHaveValue('第三问也不会');
  await tapInSheet(page, '关闭');
  // The question is still being offered, so closing asks first. Only the confirmation closes the
  // sheet and drops the new words.
  await answerAlert(page, { header: '提问正在派单' }, '确认');
  await expect(askSheet(page)).toHaveCount(0);
  await expectPrepared(page, false);
});
