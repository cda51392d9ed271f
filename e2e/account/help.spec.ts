/*
 * Drives the help, the articles and the price list in a browser, as a pupil and as a teacher, on
 * the default device and from the tablet's menu. Some tests read what the test server answers;
 * others put a route in front of it, so that paging, markup and broken prices are checked against
 * known data. A route meets only the requests made after it is set, so each of these tests sets it
 * just before the step that asks again.
 */
import type { Page } from '@playwright/test';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { buttonWith } from '../support/screen';
import { chooseInMenu } from '../support/tablet-menu';

/**
 * The heading must match exactly, so that 数学 does not also find the row of 高中数学.
 */
const pricesOf = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name, exact: true }) });

/** Lets the server's answer to a request be this one. */
const answerWith = (page: Page, address: RegExp, payload: object) =>
  page.route(address, (route) => route.fulfill({ json: { code: 200, msg: '', ...payload } }));

test('a pupil searches the help, reads an entry, sees the guide and gets the number', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: '/#/settings' });
  await buttonWith(page, '帮助').click();
  await expect(buttonWith(page, '没有老师接单怎么办？')).toBeVisible();
  // A list that is still empty would pass this as well, so it comes after the wait for an entry
  // that pupils do see.
  await expect(buttonWith(page, '为什么收不到派单？')).toHaveCount(0);

  const search = page.getByPlaceholder('标题查询');
  await search.fill('天书奇谈');
  // The search without a match empties the list first, so the entry clicked next can only come
  // from the second search.
  await expect(page.getByText('未找到符合条件的记录')).toBeVisible();
  await search.fill('收费');
  await buttonWith(page, '答疑怎样收费？').click();
  await expect(page.getByRole('dialog')).toContainText('答疑按题或按分钟计费');
  // The entry closes by the browser's "back", and the search has to outlive that: the entry which
  // doesn't match 收费 stays away until 清除 is pressed.
  await page.goBack();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(buttonWith(page, '没有老师接单怎么办？')).toHaveCount(0);
  await buttonWith(page, '清除').click();
  await expect(buttonWith(page, '没有老师接单怎么办？')).toBeVisible();

  await buttonWith(page, '新手指南').click();
  // A visible player may still stand at its start; only a time above 0 shows that the film really
  // runs.
  await expect
    .poll(() => page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime))
    .toBeGreaterThan(0);
  await buttonWith(page, '关闭').click();
  await expect(page.locator('video')).toHaveCount(0);
  await buttonWith(page, '客服电话').click();
  await answerAlert(page, { header: '客服电话', message: '400-000-0000' }, '知道了');
});

test('a further page of help carries the search that was run, not the one character typed since', async ({ user }) => {
  const page = await user(PEOPLE.teacher, { path: '/#/qa' });
  await expect(buttonWith(page, '为什么收不到派单？')).toBeVisible();
  // Holds title and page number of each request for the list, in the order in which they came.
  const asked: string[] = [];
  await page.route(/qa\/list/, (route) => {
    const query = new URL(route.request().url()).searchParams;
    const name = `${query.get('title')}-${query.get('pageNum')}`;
    asked.push(name);
    // Twenty rows of a total of 40 leave exactly one further page to be asked for. Each row
    // carries the search and the page that brought it.
    const rows = Array.from({ length: 20 }, (_, index) => ({ id: `${name}-${index}`, title: `${name}-${index}.` }));
    return route.fulfill({ json: { code: 200, rows, total: 40 } });
  });
  await page.getByPlaceholder('标题查询').fill('派单');
  await expect(buttonWith(page, '派单-1-0.')).toBeVisible();
  // From here on the field and the list disagree: the field says 派, while the rows shown belong to
  // 派单.
  await page.getByPlaceholder('标题查询').fill('派');
  await page.locator('app-list-end').evaluate((end) => end.scrollIntoView());
  await expect(buttonWith(page, '派单-2-0.')).toBeAttached();
  // Taking the title from the field would give 派-2 as the second name, and a search started by the
  // single character would add a 派-1.
  expect(asked).toEqual(['派单-1', '派单-2']);
});

test('one character written with an input method brings the whole help back, and giving up a word leaves it open', async ({
  user,
}) => {
  const page = await user(PEOPLE.pupil, { device: 'tablet' });
  await chooseInMenu(page, '使用帮助');
  await page.getByPlaceholder('标题查询').click();
  // Key presses of the page object can't leave a word half written, so the composition is sent
  // through the browser's own debugging protocol, which needs Chromium.
  const keyboard = await page.context().newCDPSession(page);
  // The two letters being composed already count as a search, and no title contains them.
  await keyboard.send('Input.imeSetComposition', { text: 'ti', selectionStart: 2, selectionEnd: 2 });
  await expect(page.getByText('未找到符合条件的记录')).toBeVisible();
  // This is how the Escape that gives up a word arrives on a Mac.
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Escape', windowsVirtualKeyCode: 229 });
  // The finished word replaces the two letters by one character, which is too short to search for,
  // so the whole list returns.
  await page.keyboard.insertText('题');
  await expect(buttonWith(page, '没有老师接单怎么办？')).toBeVisible();
  // No word is being written now, so the same key closes the help. The entry found above showed
  // that the earlier Escape had left it open.
  await page.keyboard.press('Escape');
  await expect(page.locator('ion-modal')).toHaveCount(0);
});

test('articles follow their code, and nothing in an article or a help entry runs', async ({ user, pageErrors }) => {
  const page = await user(PEOPLE.pupil, { path: '/#/discover?code=DRAVELON_JOIN' });
  await expect(page.getByRole('heading', { name: '如何参与Mireval计划？' })).toBeVisible();
  await page.goto('/#/discover?code=NONE');
  await expectToast(page, '文章不存在');

  // Holds one harmless paragraph and two ways to run code, a script element and a handler for a
  // picture that can't load. Either would change the title of the page.
  const content = '<p>正文</p><script>document.title="ran"</script><img src="x" onerror="document.title=\'ran\'">';
  // The pattern covers an article and a single help entry, whose address goes on with a digit. The
  // address qa/list does not match, so the list with the entry to click still comes from the
  // server.
  await answerWith(page, /discover\/load|qa\/\d/, { data: { title: '标题', content } });
  await buttonWith(page, '重试').click();
  await expect(page.locator('app-discover .rich-text')).toHaveText('正文');
  await page.goto('/#/qa');
  await buttonWith(page, '答疑怎样收费？').click();
  await expect(page.locator('app-qa .rich-text')).toHaveText('正文');
  await expect(page.locator('.rich-text :is(script, [onerror])')).toHaveCount(0);
  // The browser reports the handler already while the sanitiser parses it in its inert document.
  expect(pageErrors.splice(0).filter((error) => !error.includes('inline event handler'))).toEqual([]);
});

test('the prices follow the chosen category, and a pupil goes on to the plans', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: '/#/settings' });
  await buttonWith(page, '收费标准').click();
  await expect(page.getByRole('group', { name: '分类' }).getByRole('button')).toHaveText(['初中', '高中', '小学']);
  await expect(pricesOf(page, '数学')).toContainText(/计件\s*初 2\s*中 4\s*高 8\s*元\/每小题/);
  await buttonWith(page, '高中').click();
  await expect(pricesOf(page, '高中数学')).toBeVisible();

  // Each row shows six prices, three by piece and then three by time. For 甲 the empty text gives
  // three times 未定价, and the object gives 0, 1.5 and, for the level it lacks, an empty cell. For 乙
  // one text can't be parsed and the other parses to a bare number, so all six are 未定价.
  const data = [
    { id: 1, name: '甲', pricePiece: '', priceTime: '{"L1":0,"L2":1.5}' },
    { id: 2, name: '乙', pricePiece: '{broken', priceTime: '7' },
  ];
  await answerWith(page, /labels\/list/, { data });
  // The category is already chosen; the second click is there to load the list again, now through
  // the route.
  await buttonWith(page, '高中').click();
  await expect(pricesOf(page, '甲').locator('b')).toHaveText(['未定价', '未定价', '未定价', '0', '1.5', '']);
  await expect(pricesOf(page, '乙').locator('b')).toHaveText(Array(6).fill('未定价'));
  await buttonWith(page, '点击购买').click();
  await expectRoute(page, '/membership');
});

test('on a tablet help and prices open from the menu and can be left; only pupils may buy', async ({ user }) => {
  const teacher = await user(PEOPLE.teacher, { device: 'tablet' });
  for (const [name, shown] of [
    ['使用帮助', '为什么收不到派单？'],
    ['收费标准', '公益辅导'],
  ]) {
    await chooseInMenu(teacher, name);
    await expect(topModal(teacher).getByText(shown)).toBeVisible();
    await expect(buttonWith(teacher, '点击购买')).toHaveCount(0);
    await topModal(teacher).getByRole('button', { name: '关闭' }).click();
    await expect(teacher.locator('ion-modal')).toHaveCount(0);
  }

  const pupil = await user(PEOPLE.pupil, { device: 'tablet' });
  await chooseInMenu(pupil, '收费标准');
  await buttonWith(pupil, '点击购买').click();
  await expect(topModal(pupil).locator('app-pad-stu-membership')).toContainText('有效期');
  // One modal is left, so the plans have taken the place of the prices and don't lie on top of
  // them.
  await expect(pupil.locator('ion-modal')).toHaveCount(1);
});
