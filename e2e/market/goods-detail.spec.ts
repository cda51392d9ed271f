/*
 * Opens the detail page of several goods and checks what it does with money, media, comments and
 * foreign content. Most tests change the conditions around the page before it loads, by a moved
 * clock, replaced or delayed answers, or a line that fails, so those routes must be set up before
 * the first goto. Where something must not happen, the test waits for the answer to a later
 * request before it looks.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { GOODS, SKUS } from '../../server/seeds/goods-table';
import { walletOf } from '../support/asking';
import { PEOPLE, answerAlert, expect, expectToast, test, topModal } from '../support/fixtures';
import { detailOf, storedGoods } from '../support/goods-detail';
import { standStill } from '../support/inspection';
import { doubleTap } from '../support/screen';
import { dropRequests } from '../support/weak-line';

const { pupil, pupilWithoutMoney, blankPupil, teacher } = PEOPLE;
const { service, product, free, withoutPicture } = GOODS;

const FILM = '**/*.webm';
/** The ready state of a film that plays at once. */
const HAVE_ENOUGH_DATA = 4;

/**
 * Searches only inside the goods page, since other parts of the app may have buttons of the same
 * name.
 */
const button = (page: Page, name: string | RegExp) => page.locator('goods-view').getByRole('button', { name });
const player = (page: Page) => page.locator('#video_player');
const playedSeconds = (page: Page) => player(page).evaluate((video: HTMLVideoElement) => video.currentTime);

async function payForVideo(page: Page): Promise<void> {
  await button(page, '点击支付').click();
  await answerAlert(page, { header: '操作确认', message: '您确认付费观看吗?' }, '确认');
}

test('a trial ends after a minute; a video that is paid for during the next one plays on and stays hers', async ({
  user,
  server,
}) => {
  // Reads both wallets anew at each call, so that it can be polled: the money may arrive after the
  // toast.
  const usable = () => Promise.all([pupil, teacher].map(async (person) => (await walletOf(server, person)).usable));
  const [hers, his] = await usable();
  const page = await user(pupil, { path: detailOf(service), clock: true });
  await button(page, '试看60秒').click();
  // The film must really be running before the clock jumps, so that the minute counts from a trial
  // that has begun.
  await expect.poll(() => playedSeconds(page)).toBeGreaterThan(0);
  await page.clock.fastForward(60_000);
  // The end of a trial takes the source away and does not merely pause, so pressing play cannot
  // continue it.
  await expect(player(page)).not.toHaveAttribute('src');
  await expect(player(page)).toHaveJSProperty('paused', true);

  await button(page, '试看60秒').click();
  // A loop outlasts the slowest machine; the mark is lost if the player loads anew.
  await player(page).evaluate((video: HTMLVideoElement) => Object.assign(video, { loop: true, playbackRate: 0.5 }));
  await Promise.all([expectToast(page, '支付成功'), payForVideo(page)]);
  // This minute would have ended the second trial. As she has paid meanwhile, the film must run
  // on, in the same player and at the marked speed.
  await page.clock.fastForward(60_000);
  await expect(player(page)).toHaveJSProperty('paused', false);
  await expect(player(page)).toHaveJSProperty('playbackRate', 0.5);
  // The price of 6 yuan leaves her wallet and reaches his. closeTo allows for floating-point
  // remainders.
  await expect.poll(usable).toEqual([expect.closeTo(hers - 6), expect.closeTo(his + 6)]);

  await button(page, /\.pdf$/)
    .first()
    .click();
  await expect(topModal(page).locator('canvas').first()).toBeVisible();
  await expect(player(page)).toHaveJSProperty('paused', true);

  // After loading anew, nothing but what the server has stored can show that she has paid.
  await page.reload();
  await expect(player(page)).toHaveAttribute('src', /^http/);
  await expect(button(page, '点击支付')).toHaveCount(0);
});

test('pictures and a film that she has paid for come back with the line, and the film stays paused', async ({
  user,
  newLine,
}) => {
  const line = await newLine();
  const page = await user(pupil, { path: null, baseURL: line.url });
  const film = await readFile('server/seeds/videos/parabola.webm');
  const half = film.subarray(0, film.length / 2);
  // Announces the full length but delivers only the first half. With a film of 1001 bytes, the
  // half has 500 and the header reads bytes 0-499/1001. The player thus knows the whole duration
  // and lacks the end.
  const headers = { 'accept-ranges': 'bytes', 'content-range': `bytes 0-${half.length - 1}/${film.length}` };
  const missing = () =>
    page.evaluate(() => Array.from(document.images).filter(({ naturalWidth }) => !naturalWidth).length);
  const pictures = await dropRequests(page, /velko-images/);
  // The browser itself asks again for what is only aborted.
  await page.route(FILM, (route) =>
    route.request().headers()['range'] === 'bytes=0-'
      ? route.fulfill({ status: 206, headers, contentType: 'video/webm', body: half })
      : route.fulfill({ status: 502 }),
  );
  await page.goto(detailOf(service));
  await payForVideo(page);
  await expect(player(page)).toHaveJSProperty('duration', 75);
  // Second 70 of 75 lies in the part that was not delivered, so the player has to ask for it and
  // runs into the error.
  await player(page).evaluate((video: HTMLVideoElement) => (video.currentTime = 70));
  await expect(player(page)).not.toHaveJSProperty('error', null);
  expect(await missing()).toBeGreaterThan(0);

  // Pictures and film are made available first and the line is reported back last, so whatever the
  // page then requests again can succeed.
  await pictures.mend();
  await page.unroute(FILM);
  line.comeBack();
  await expect(player(page)).toHaveJSProperty('readyState', HAVE_ENOUGH_DATA);
  await expect.poll(missing).toBe(0);
  // The film must return to where she was, not to the beginning, and must not start by itself.
  await expect(player(page)).toHaveJSProperty('currentTime', 70);
  await expect(player(page)).toHaveJSProperty('paused', true);
});

test('a pupil without money keeps the trial, and his marks and comments outlive a reload', async ({ user, server }) => {
  const { goodjob, appraise } = await storedGoods(server, teacher, service.id);
  const page = await user(pupilWithoutMoney, { path: detailOf(service) });
  // The refusal must leave the page as it was, with the trial still on offer.
  await Promise.all([expectToast(page, '余额不足'), payForVideo(page)]);
  await expect(button(page, '试看60秒')).toBeVisible();

  const other = await user(blankPupil, { path: detailOf(service) });
  const marks = ['点赞', '收藏', '关注'].map((name) => button(other, name));
  const comments = other.locator('app-appraisal-list article');
  const counter = other.locator('goods-footer').getByRole('button', { name: '评论' });
  await expect(comments.first()).toBeVisible();
  for (const mark of marks) {
    await mark.click();
    // Each mark must be set before the next is tapped, so that the reload below meets finished
    // changes.
    await expect(mark).toHaveAttribute('aria-pressed', 'true');
  }
  // The word null is a comment like any other and must not be taken for a missing value.
  for (const text of ['666', 'null']) {
    await counter.click();
    await other.getByLabel('评价内容').fill(text);
    await button(other, '提 交').click();
    await expect(comments.last()).toHaveText(text);
  }

  await other.reload();
  for (const mark of marks) await expect(mark).toHaveAttribute('aria-pressed', 'true');
  await expect(marks[0]).toHaveText(`${goodjob + 1}`);
  // Others have commented here too, but the button appears only at the two comments that this
  // pupil wrote.
  await expect(button(other, '删除评论')).toHaveCount(2);
  await comments.filter({ hasText: '666' }).getByRole('button', { name: '删除评论' }).click();
  await answerAlert(other, { message: '您确认删除此评论吗?' }, '确认');
  // A comment just sent stands at the end of the list, but after the reload the remaining one
  // stands first.
  await expect(comments.first()).toContainText(/新同学.*null/);
  // Two comments written and one deleted leave one more than at the start.
  await expect(counter).toHaveText(`${appraise + 1}`);
});

test('a comment that is sent by a double tap calls no teacher', async ({ user, server }) => {
  const { usable } = await walletOf(server, pupil);
  const page = await user(pupil, { path: detailOf(withoutPicture), clock: true });
  await button(page, '评论').click();
  await page.getByLabel('评价内容').fill('666');
  // The sheet must have stopped moving first, so that the taps land on the button. The second may
  // then hit whatever lies beneath the closing sheet.
  await standStill(page);
  await doubleTap(button(page, '提 交'));
  await expect(page.locator('app-appraisal-list article').last()).toHaveText('666');
  // By the answer to a later request, one that the second tap had sent would have arrived.
  await Promise.all([page.waitForResponse(/\/follow\/(add|delete)$/), button(page, '关注').click()]);
  // A call would freeze its price and so lower the usable money.
  expect((await walletOf(server, pupil)).usable).toBe(usable);
});

test('a script in a description runs neither in the detail nor in the editor', async ({ user, server }) => {
  const attack = 'window.attacked = true';
  // Two ways to run a script: an image that fails to load, and a script element. Either would
  // leave a mark on the window.
  const content = `<p>正文</p><img src="x" onerror="${attack}"><script>${attack}</script>`;
  // The content policy would hide a failure of the sanitiser.
  const page = await user(teacher, { path: null, bypassCSP: true });
  // Real goods with only the description exchanged, so that the rest of both pages works as usual.
  const data = { ...(await storedGoods(server, teacher, service.id)), content };
  await page.route('**/velko/goods/seek', (route) => route.fulfill({ json: { code: 200, data } }));
  const [shown, edited] = [page.locator('goods-view .rich-text'), page.locator('goods-edit .rich-text')];
  await page.goto(detailOf(service));
  await expect(shown).toHaveText('正文');
  await page.goto(`/#/goods-edit?id=${service.id}`);
  await edited.click();
  // The editor gets the same content a second time by a paste, which is another way in than
  // loading. The event is built by hand because it has to carry HTML.
  await edited.evaluate((area, html) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', html);
    area.dispatchEvent(new ClipboardEvent('paste', { clipboardData }));
  }, content);
  // One image comes from the loaded description and one from the paste. Their number proves that
  // both have arrived, without which the next check would prove nothing.
  await expect(edited.locator('img')).toHaveCount(2);
  await expect(page.locator('.rich-text').locator('script, [onerror]')).toHaveCount(0);
  expect(await page.evaluate(() => 'attacked' in window)).toBe(false);
});

test('another goods takes over from a product with its picked item and its late answers', async ({ user }) => {
  const page = await user(pupil, { path: null });
  // Resolves as soon as the page asks for comments, with a function that sends the answer. Until
  // it is called the request stays open. Only the first request is held, so the comments of the
  // next goods are answered as usual.
  const lateComments = new Promise<() => Promise<void>>((resolve) => {
    const rows = [{ id: '1', userId: '1', content: '迟到的评论' }];
    void page.route(
      '**/goodsAppraise/load',
      (route) => resolve(() => route.fulfill({ json: { code: 200, rows, total: 1 } })),
      { times: 1 },
    );
  });
  await page.goto(detailOf(product));
  const picked = page.getByRole('group', { name: '图片和视频' }).getByAltText(SKUS.notebookBox.name);
  await button(page, SKUS.notebookBox.name).click();
  // Choosing the item scrolls the gallery to its picture. This shows that there is a choice which
  // the next goods could wrongly inherit.
  await expect(picked).toBeInViewport({ ratio: 0.9 });

  // Waits until the product's request is really under way, since otherwise there would be no late
  // answer to send.
  const answerLate = await lateComments;
  await page.goto(detailOf(free));
  // The late comments are released only once the other goods is on show, the moment at which they
  // could end up under the wrong title.
  await expect(page.getByRole('heading', { name: free.title })).toBeVisible();
  await answerLate();
  // The answer to a later request shows that the page has had the time to take the late one.
  await Promise.all([page.waitForResponse(/\/follow\/(add|delete)$/), button(page, '关注').click()]);
  await expect(picked).toHaveCount(0);
  await expect(page.getByText('迟到的评论')).toHaveCount(0);
});
