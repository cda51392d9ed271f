/*
 * Covers the list of notices and tasks: marking them, formatting, links, loading by pages, and the
 * counts shown beside the chats. Some tests work on the seeded data, while others replace the
 * list's answer through `LIST_REQUEST` to show content of their own or to make a page fail.
 * `OPEN_NOTICES` hides how each device reaches the list and loads the app again on every call, so
 * marks seen after a second call must have been kept. `shipOrder` produces a real new notice for
 * the pupil while her app is open.
 */
import type { Page } from '@playwright/test';
import type { Page as Rows } from '@/records/api-response';
import type { NoticeInfo } from '@/records/notice';
import { ORDERS } from '../../server/seeds/order-table';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import type { LocalServer } from '../support/local-server';
import { press, pullDown } from '../support/screen';
import { dropRequests } from '../support/weak-line';

const { pupil, teacher, blankPupil } = PEOPLE;
/**
 * The star at the end lets the pattern match whatever query the list adds for its paging.
 */
const LIST_REQUEST = '**/velko/notice/loadNoticePage*';
const PERSONAL = '今天的任务到了';
const BROADCAST = '拍题小技巧';
const TASK = '聊聊你的家乡';
/**
 * Has to equal the number of rows the app loads at a time, since the tests expect exactly this
 * many cards before the first scroll.
 */
const PAGE_SIZE = 20;

const cards = (page: Page) => page.getByRole('article');
/**
 * Filters by the heading inside the card, so a title quoted in another card's text doesn't count.
 */
const card = (page: Page, title: string) => cards(page).filter({ has: page.getByRole('heading', { name: title }) });
const tasksTab = (page: Page) => page.getByRole('button', { name: '任务' });
/**
 * Brings the marker at the list's end into view, which is what makes the list load its next page.
 */
const scrollToEnd = (page: Page) => page.locator('app-list-end').evaluate((end) => end.scrollIntoView());

/** Tells the pupil something. */
const shipOrder = (server: LocalServer) =>
  server.ok(teacher.id, 'POST /velko/mall/delivery', { id: ORDERS.paid.id, salesman: 'yes', waybillCode: 'SF100' });

/** Each starts the app afresh. */
const OPEN_NOTICES = {
  async phone(page: Page) {
    // Going from one # address to another within the app wouldn't load the document again. The
    // blank page in between forces a fresh start.
    await page.goto('about:blank');
    await page.goto('/#/chats/notice');
  },
  async tablet(page: Page) {
    await page.goto('/');
    // The workspace must stand before the modal is opened, since `workbench` exists only once the
    // app runs.
    await expectRoute(page, /^\/pad\//);
    await page.evaluate(() => void workbench.links.modal('padNotice', {}, 'autoscreen-modal'));
  },
};

for (const device of ['phone', 'tablet'] as const) {
  const open = OPEN_NOTICES[device];

  test.describe(`on a ${device}`, () => {
    test('marks of notices and tasks outlive a reload', async ({ user }) => {
      const page = await user(pupil, { device, path: null });
      await open(page);
      // The wait begins before the taps and is awaited after them, so an answer that arrives in
      // between is not lost.
      const marked = page.waitForResponse('**/updateNotice');
      for (const title of [PERSONAL, BROADCAST]) {
        await card(page, title).getByText('未读').click();
        await expect(card(page, title)).toContainText('已阅');
      }
      await marked;
      await tasksTab(page).click();
      await card(page, TASK).getByText('未完成').click();
      await answerAlert(page, { header: '操作确认', message: '您确认任务完成了吗?' }, '确认');
      await expect(card(page, TASK)).toContainText('已完成');

      await open(page);
      for (const title of [PERSONAL, BROADCAST]) await expect(card(page, title)).toContainText('已阅');
      // A third notice, never tapped, must still be unread: marks belong to single cards, not to
      // the whole list.
      await expect(card(page, '谨防诈骗')).toContainText('未读');
      await tasksTab(page).click();
      // Tapping a finished task again takes the mark back, with a different question in the alert.
      await card(page, TASK).getByText('已完成').click();
      await answerAlert(page, { message: '您确认取消任务完成了吗?' }, '确认');
      await expect(card(page, TASK)).toContainText('未完成');
    });

    test('a refused mark goes back with a message', async ({ user }) => {
      const page = await user(pupil, { device, path: null });
      // The response has the HTTP status 200, and the refusal stands only in the body's `code`.
      // The app must read that field to notice the failure and undo the mark.
      await page.route('**/updateNotice', (route) => route.fulfill({ json: { code: 500, msg: '通知不存在' } }));
      await page.route('**/updateTask', (route) => route.fulfill({ json: { code: 500, msg: '任务不存在' } }));
      await open(page);

      await card(page, PERSONAL).getByText('未读').click();
      await expectToast(page, '通知不存在');
      await expect(card(page, PERSONAL)).toContainText('未读');

      await tasksTab(page).click();
      await card(page, TASK).getByText('未完成').click();
      await answerAlert(page, { header: '操作确认' }, '确认');
      await expectToast(page, '任务不存在');
      await expect(card(page, TASK)).toContainText('未完成');
    });

    test('a notice keeps its formatting and its player, and neither runs nor covers anything', async ({ user }) => {
      // With the page's content security policy switched off, the policy can't be what stops the
      // script. The test then depends on how the notice itself is rendered.
      const page = await user(teacher, { device, path: null, bypassCSP: true });
      // Carries a script, a picture whose address can't load, so that its error handler would run
      // at once, and an element with the class of a mask.
      const message = `<b>要紧</b><script>document.title = 'ran'</script><img src="x:" onerror="document.title = 'ran'">
        <div class="confirm-mask"></div>`;
      const content = JSON.stringify({ type: 'voice', url: '/apk/ling.mp3', message });
      const rows = [{ id: '1', title: '可疑', content, fromName: '某人', toType: 'ALL', createTime: '' }];
      await page.route(LIST_REQUEST, (route) => route.fulfill({ json: { code: 200, rows, total: 1 } }));
      await open(page);

      await expect(cards(page).locator('b')).toHaveText('要紧');
      // A `readyState` of 4 means that enough sound is loaded to play, so the player was not only
      // drawn but has its file.
      await expect(cards(page).locator('audio')).toHaveJSProperty('readyState', 4);
      await expect(cards(page).locator('script, [onerror]')).toHaveCount(0);
      // A real click fails if something lies over the card, so this also tells whether the mask
      // from the message covers it.
      await cards(page).getByText('未读').click();
      await expect(page).not.toHaveTitle('ran');
      await expect(tasksTab(page)).toHaveCount(0);
    });
  });
}

test('a link in a notice opens outside, and never takes the app away', async ({ user }) => {
  const page = await user(teacher, { path: null });
  // One link aims at the topmost window, which would replace the app, and the other at a route
  // inside it. Neither may change the page she is on.
  const content = '<a href="https://school.test/" target="_top"><b>官网</b></a> <a href="#/login">别处</a>';
  const rows = [{ id: '1', title: '链接', content, fromName: '某人', toType: 'ALL', createTime: '' }];
  await page.route(LIST_REQUEST, (route) => route.fulfill({ json: { code: 200, rows, total: 1 } }));
  // Registered on the context because the link opens a new page, which a route set on `page` would
  // not reach.
  await page.context().route('https://school.test/', (route) => route.fulfill({ body: '' }));
  await OPEN_NOTICES.phone(page);

  await page.getByText('别处').click();
  const [outside] = await Promise.all([page.context().waitForEvent('page'), page.getByText('官网').click()]);
  await expect(outside).toHaveURL('https://school.test/');
  await expectRoute(page, '/chats/notice');
});

test('a list that was read to its end scrolls again after a refresh, and news leave her there', async ({
  user,
  server,
}) => {
  // The server's own total is the measure for the end of the list. It has to exceed `PAGE_SIZE`,
  // or the scroll would have nothing to add.
  const { total } = await server.ok<Rows<NoticeInfo>>(pupil.id, 'GET /velko/notice/loadNoticePage');
  const page = await user(pupil, { path: '/#/chats/notice' });
  const readToTheEnd = async () => {
    await expect(cards(page)).toHaveCount(PAGE_SIZE);
    await scrollToEnd(page);
    await expect(cards(page)).toHaveCount(total);
  };

  await readToTheEnd();
  // The refresh must shrink the list to its first page again. The second reading then shows that
  // loading on scroll still works after the end was reached once.
  await pullDown(page);
  await readToTheEnd();
  await expect(page.locator('ion-refresher')).not.toHaveClass(/refresher-active/);

  await expectOnline(server, pupil);
  const [answer] = await Promise.all([page.waitForResponse(LIST_REQUEST), shipOrder(server)]);
  // She had loaded everything, so the reload must fetch as many rows and the new one. If the total
  // were 25, it would return 26 and not merely a first page of 20.
  expect((await answer.json()).rows).toHaveLength(total + 1);
});

test('a page that failed can be loaded again', async ({ user }) => {
  const page = await user(pupil, { path: '/#/phone/home/notice' });
  await expect(cards(page)).toHaveCount(PAGE_SIZE);
  // Set only after the first page is there, and for one request, so the next page fails and the
  // retry succeeds.
  await dropRequests(page, LIST_REQUEST, { times: 1 });
  await scrollToEnd(page);
  await page.getByRole('button', { name: '请求失败，请检查网络是否正常连接！ 重试' }).click();
  await expect(card(page, '欢迎来到Zefo答疑')).toBeVisible();
});

test('a pupil without notices and tasks is told so, and back after a reload leads home', async ({ user }) => {
  const page = await user(blankPupil, { path: '/#/chats/notice' });
  await expect(page.getByText('哇，没有找到任何记录...')).toBeVisible();
  await expect(tasksTab(page)).toHaveCount(0);
  // The list was the first page opened, so there is no earlier one to go back to and the button
  // has to choose home.
  await page.getByRole('button', { name: '返回' }).click();
  await expectRoute(page, '/phone/home');
});

test('what a seller does reaches the buyer’s open app, and her notices say what she has to do', async ({
  user,
  server,
}) => {
  const page = await user(pupil);
  await expectOnline(server, pupil);
  const title = '卖家已发货：几何作图工具六件套';
  // The toast is awaited from before the order is shipped, so it can't appear and vanish unseen.
  await Promise.all([expectToast(page, title), shipOrder(server)]);
  await expectRoute(page, '/phone/home');
  await press(page, '消息');
  await page.locator('app-chat-row', { hasText: title }).click();
  await expect(card(page, title)).toContainText('请在15天内确认收货');
});

test('the bell sums up notices and order chats, and a count is gone once it is read', async ({ user, server }) => {
  await server.ok(pupil.id, 'POST /velko/chat/newSession', { order: { id: ORDERS.unpaid.id } });
  const page = await user(pupil);
  const row = (hasText: string) => page.locator('app-chat-row', { hasText });
  const count = (name: string) => row(name).locator('.badge');
  await press(page, '消息');
  await expect(row('待客服处理')).toContainText('发起了会话');
  await expect(row('消息通知')).toContainText(PERSONAL);
  // Three notices are unread at first; marking one of them below must leave 2 on the way back.
  await expect(count('消息通知')).toHaveText('3');
  await expect(count(teacher.name)).toHaveText('1');

  await row('消息通知').click();
  await card(page, BROADCAST).getByText('未读').click();
  await press(page, '返回');
  await expect(count('消息通知')).toHaveText('2');

  // Going back before the server has noted the reading could bring the old count along, so the
  // answer to `setRead` is awaited first.
  await Promise.all([page.waitForResponse('**/chat/setRead'), row(teacher.name).click()]);
  await page.getByPlaceholder('请输入您的消息').click();
  await press(page, '返回');
  // The row must be there before its badge is counted; otherwise a list still loading would pass
  // as one without a count.
  await expect(row(teacher.name)).toBeVisible();
  await expect(count(teacher.name)).toHaveCount(0);
});
