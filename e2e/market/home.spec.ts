/*
 * Follows pupils and teachers through the home page: label feeds, search, followed teachers, their
 * own lists and the switch for waiting for offers. The small helpers find cards, the tab bar and
 * the scroll position of whichever page is visible. State that a test needs beforehand, such as a
 * follow or a purchase, is set through the server, and the browser then shows its effect. Several
 * tests go to a goods and back, since lists, hits and scroll positions have to outlast that
 * detour. Requests are dropped, held or counted where the timing of an answer matters.
 */
import type { Locator, Page } from '@playwright/test';
import { GOODS } from '../../server/seeds/goods-table';
import { ask, expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { storedGoods } from '../support/goods-detail';
import { buttonWith, press, pullDown } from '../support/screen';
import { dropRequests, holdRequests } from '../support/weak-line';

const { pupil, secondPupil, blankPupil, teacher, secondTeacher } = PEOPLE;
const { service, withoutPicture } = GOODS;

/**
 * The name of a tab beside the element that holds its list. Tests walk through both pairs, since a
 * marked goods has to turn up in each list.
 */
const MARK_LISTS = [
  ['赞过', 'mine-goodjob'],
  ['收藏', 'mine-favorites'],
];

/**
 * Without `text` the filter lets all cards through, so the same helper counts a whole list or
 * finds a single goods.
 */
const cards = (place: Page | Locator, text?: string) => place.getByRole('article').filter({ hasText: text });
const open = (card: Locator) => card.getByRole('button').first().click();
const tabBar = (page: Page) => page.locator('ion-tab-bar');
/**
 * Ionic keeps earlier pages in the document, hidden, so `:visible` is needed to reach the one on
 * top. The scrolling element lies inside ion-content, not in the page's own markup.
 */
const scrollArea = (page: Page) => page.locator('ion-content:visible .inner-scroll');
const place = (page: Page) => scrollArea(page).evaluate((area) => area.scrollTop);
const scrollTo = (page: Page, top: number) => scrollArea(page).evaluate((area, top) => area.scrollTo({ top }), top);

/** Scrolls down until the list holds more cards than its first page. */
async function expectSecondPage(page: Page): Promise<void> {
  // Ten cards make the first page. The jump to 10,000 is cut off at the end of the list, which
  // brings on the next page, and index 10 is the eleventh card.
  await expect(cards(page)).toHaveCount(10);
  await scrollTo(page, 10_000);
  await expect(cards(page).nth(10)).toBeVisible();
}

test('the goods of a label page on, and keep their place behind a goods and another list', async ({ user }) => {
  const page = await user(pupil, { storage: { currentLabelName: '数学' } });
  await expectSecondPage(page);
  await expect(cards(page, withoutPicture.title).locator('img').first()).toHaveAttribute('src', /thumbnail/);
  await expect(cards(page, service.title).getByLabel('视频')).toBeVisible();
  await press(page, '推荐');
  await expectSecondPage(page);

  await scrollTo(page, 100);
  // An ordinary click would first scroll the card into view and spoil the position of 100 that is
  // checked at the end. A dispatched event leaves the list where it is.
  await cards(page, service.title).getByRole('button').dispatchEvent('click');
  await expectRoute(page, new RegExp(`^/goods-detail\\?id=${service.id}$`));
  await expect(tabBar(page)).toBeHidden();
  await buttonWith(page, '点赞 328').click();
  await expect(buttonWith(page, '点赞 329')).toHaveAttribute('aria-pressed', 'true');
  await page.goBack();
  // The like was given on the detail, yet the card in the list behind must show 329 as well.
  await expect(cards(page, service.title)).toContainText('329');
  await page.locator('app-phone-home').getByRole('button', { name: '关注' }).click();
  await press(page, '发现');
  // The eleventh card comes first: the second page must still be loaded when the list returns, and
  // only then is the position compared.
  await expect(cards(page).nth(10)).toBeVisible();
  await expect.poll(() => place(page)).toBe(100);
});

test('a pupil without labels adds one and comes back to its goods; a failed list is asked again', async ({ user }) => {
  // Opened without a path so that the dropping is in place before the home page first asks for the
  // pupil's labels.
  const page = await user(blankPupil, { path: null });
  const line = await dropRequests(page, '**/userAsker/my');
  await page.goto('/#/phone/home');
  const retry = page.getByRole('button', { name: '重试' });
  await expect(retry).toContainText('请求失败');
  await line.mend();
  await retry.click();
  await expect(page.getByText('点击添加关注')).toBeVisible();
  // With no labels, 推荐 must be absent too; the page offers the way to add one instead.
  await expect(page.getByText('推荐')).toHaveCount(0);

  await press(page, '请添加关注');
  await expectRoute(page, '/phone/home/stu-labels');
  // The tick shows before the server has the label.
  await Promise.all([page.waitForResponse('**/velko/userAsker'), press(page, '数学')]);
  await press(page, '返 回');
  await expect(cards(page, service.title)).toBeVisible();
});

test('the search shows the hits of the latest text, outlasts a visit to one, and gives the tab bar back', async ({
  user,
}) => {
  const page = await user(pupil);
  const search = page.getByRole('search');
  const field = page.getByPlaceholder('内容检索');
  // Holds back just the first search, so its answer can be let go after later texts have been
  // searched.
  const late = await holdRequests(page, '**/goods/search', { times: 1 });
  // Not awaited here: the wait has to exist before anything is typed, and its result is read
  // below.
  const first = page.waitForRequest('**/goods/search');
  await press(page, '搜索');
  await expect(tabBar(page)).toBeHidden();

  // Two texts in quick succession. The first request already carries 三角, so 三 on its own was not
  // sent.
  for (const text of ['三', '三角']) await field.fill(text);
  expect((await first).postDataJSON()).toMatchObject({ title: '三角' });
  // Percent signs must find nothing; taken as wildcards they would match every title.
  await field.fill('%%');
  await expect(search).toContainText('未找到符合条件的记录');
  // The held answer for 三角 is let go now, when the field has moved on. It must not push its hits
  // into the list.
  await late.mend();
  await field.fill('二次函数');
  await press(page, '清除');
  // An array of one pattern demands exactly one card, so a stray hit from an older search would
  // fail here.
  await expect(cards(search)).toHaveText([new RegExp(service.title)]);

  await open(cards(search));
  await expectRoute(page, '/goods-detail');
  await expect(search).toBeHidden();
  await page.goBack();
  await expect(cards(search)).toHaveCount(1);
  await expect(tabBar(page)).toBeHidden();
  await press(page, '关闭');
  await expect(tabBar(page)).toBeVisible();

  await press(page, '搜索');
  await expect(field).toBeFocused();
  await expect(cards(search)).toHaveCount(0);
  // Leaves with the search still open, without 关闭. The tab bar has to come back on this way out
  // too.
  await page.goto('/#/phone/mine');
  await expect(page.getByText('获赞与收藏')).toBeVisible();
  await expect(tabBar(page)).toBeVisible();
});

test('a follower likes, keeps and reports a goods, and then stops following its owner', async ({ user, server }) => {
  // The second teacher is followed as well, so the list still has cards once the first one is
  // dropped. Without her, an empty list would look like success.
  await server.ok(pupil.id, 'POST /velko/follow/add', { partnerId: secondTeacher.id });
  const page = await user(pupil);
  await press(page, '关注');
  const card = page.locator('home-follow').getByRole('article').filter({ hasText: service.title });
  for (const name of ['点赞', '收藏']) {
    // Asking for the unpressed button makes sure the click sets the mark and doesn't take it away.
    // Once pressed it no longer fits this locator, hence the second one.
    await card.getByRole('button', { name, pressed: false }).click();
    await expect(card.getByRole('button', { name, pressed: true })).toBeVisible();
  }

  await card.getByLabel('更多').click();
  await press(page, '内容举报');
  await expectRoute(page, new RegExp(`^/complaint\\?relationType=goods&relationId=${service.id}$`));
  await expect(card).toBeHidden();
  await page.goBack();
  // The menu opened by 更多 is still there after the step back, so it isn't opened again.
  await press(page, '取消关注');
  await answerAlert(page, { header: '操作确认', message: '您确认执行此操作吗？' }, '确认');
  await expect(cards(page, teacher.name)).toHaveCount(0);
  await expect(cards(page, secondTeacher.name).first()).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.getByRole('tab', { name: '我的' }).click();
  // The likes and favourites stay in the pupil's own lists although she no longer follows the
  // owner.
  for (const [tab, list] of MARK_LISTS) {
    await page.locator('app-mine-detail').getByRole('button', { name: tab, exact: true }).click();
    await expect(cards(page.locator(list), service.title)).toBeVisible();
  }
});

test('the first teacher whom a pupil follows fills her list, which then stays as it is until she pulls', async ({
  user,
}) => {
  const page = await user(secondPupil);
  const readings: string[] = [];
  // Counts how often the list of followed teachers is read. The listener is attached before the
  // list is first shown, so that reading counts as well.
  page.on('request', (request) => request.url().endsWith('/goods/follow') && readings.push(request.url()));
  const followed = page.locator('home-follow');
  await press(page, '关注');
  await expect(followed.locator('app-no-data')).toBeVisible();
  expect(readings).toHaveLength(1);

  await press(page, '发现');
  await open(cards(page, service.title));
  const follow = page.locator('goods-view').getByRole('button', { name: '关注' });
  // Limited to the unpressed state, so that the click can't undo a follow.
  await follow.and(page.locator('[aria-pressed=false]')).click();
  await expect(follow).toHaveAttribute('aria-pressed', 'true');
  await page.goBack();
  // The goods that slides away has a button of this name too.
  await press(page.locator('app-phone-home'), '关注');
  await expect(cards(followed, service.title)).toBeVisible();
  for (const mode of ['发现', '关注']) await press(page, mode);
  await expect(cards(followed, service.title)).toBeVisible();
  // One reading for the empty list and one after the new follow. Switching between 发现 and 关注 must
  // not add a third.
  expect(readings).toHaveLength(2);
});

test('a pupil finds and plays the film that she has bought, though its seller has taken it and the goods away', async ({
  user,
  server,
}) => {
  // Taken before the seller changes anything: this copy keeps the address of the film, which the
  // player is compared with at the end.
  const goods = await storedGoods(server, teacher, service.id);
  await server.ok(pupil.id, 'POST /velko/goods/payPlay', { id: goods.id });
  // The marks are set while the goods still exists, because the pupil finds it again through these
  // two lists.
  for (const mark of ['goodjob', 'favorite'])
    await server.ok(pupil.id, `POST /velko/goods/${mark}`, { goodsId: goods.id, kinds: 'ADD' });
  await server.ok(teacher.id, 'POST /velko/goods/save', { ...goods, videoUrl: '' });
  await server.ok(teacher.id, 'POST /velko/goods/delete', { id: goods.id });

  const page = await user(pupil, { path: '/#/phone/mine' });
  for (const [tab, list] of MARK_LISTS) {
    await page.locator('app-mine-detail').getByRole('button', { name: tab, exact: true }).click();
    await open(cards(page.locator(list), service.title));
    await expect(page.locator('#video_player')).toHaveAttribute('src', goods.videoUrl);
    await expect(buttonWith(page, '点击支付')).toHaveCount(0);
    await page.goBack();
  }
});

test('a teacher opens and deletes his goods, and a pull takes it from a pupil’s feed', async ({ user }) => {
  const [he, she] = await Promise.all([
    user(teacher, { path: '/#/phone/mine' }),
    user(pupil, { storage: { currentLabelName: '数学' } }),
  ]);
  await expect(cards(she, service.title)).toBeVisible();
  // The second page is needed to make the list long enough for a position of 700.
  await expectSecondPage(he);
  await scrollTo(he, 700);
  await press(he, '收藏');
  // The empty favourites have to start at the top. A position carried over from the other list
  // would push the notice out of sight.
  await expect(he.locator('mine-favorites .no-data')).toBeInViewport();
  await he.locator('app-text-tabs').getByText('发布').click();
  await expect.poll(() => place(he)).toBe(700);

  await open(cards(he, service.title));
  await expectRoute(he, new RegExp(`^/goods-edit\\?id=${service.id}&labelCode=${service.label.labelCode}$`));
  await expect(tabBar(he)).toBeHidden();
  await he.goBack();
  await cards(he, service.title).getByLabel('删除').click();
  await answerAlert(he, { header: '操作确认', message: '是否确认删除?' }, '确认');
  await expect(cards(he, service.title)).toHaveCount(0);

  await expect(cards(she)).toHaveCount(10);
  await pullDown(she);
  await expect(cards(she, service.title)).toHaveCount(0);
  // Ten cards again after the pull: the next goods has moved up into the free place.
  await expect(cards(she)).toHaveCount(10);
});

test('a teacher rests, also after a reload, and waits for offers again', async ({ user, server }) => {
  const page = await user(teacher, { storage: { currentQuestionModel: 'answerer' } });
  const button = page.getByRole('switch', { name: '候单' });
  // 抢答 is the mode button, while 抢 答 with a space, further down, is the button of an offer. The
  // space keeps the two locators apart.
  await expect(page.getByRole('button', { name: '抢答', pressed: true })).toBeVisible();
  await expect(button).toHaveText('答');
  // The wait for the toast begins before the click, since a toast may be gone again soon after it
  // appears.
  await Promise.all([expectToast(page, '休息中'), button.click()]);
  await expect.poll(() => page.evaluate(() => localStorage.getItem('velko_tea_state'))).toBe('3');
  await page.reload();
  await expect(button).toHaveText('休');

  const other = await user(secondTeacher);
  // Both teachers must be online before the question is asked; otherwise a missing offer would
  // prove nothing about resting.
  await expectOnline(server, teacher, secondTeacher);
  await ask(server, pupil);
  // The offer has to reach the other teacher first. Checked earlier, its absence on the resting
  // page would hold simply because nothing had been sent yet.
  await expect(other.getByRole('button', { name: '抢 答' })).toBeVisible();
  await expect(page.getByRole('button', { name: '抢 答' })).toHaveCount(0);
  await Promise.all([expectToast(page, '候单中'), button.click()]);
  // The same question is still open, so it appears as soon as the teacher waits for offers again.
  await expect(page.getByRole('button', { name: '抢 答' })).toBeVisible();
});
