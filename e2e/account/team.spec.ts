/*
 * Drives the team pages in a browser as a teacher: income summaries, the member list, binding a
 * pupil, an invitation by QR code and the search among referrals. The list tests share a page of
 * 20 rows, so expectAllRows scrolls for the rest before it counts. Changes made in one step are
 * checked in the list afterwards.
 */
import type { Page } from '@playwright/test';
import { encode } from 'uqr';
import { PEOPLE, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { logInOnPage } from '../support/login';
import { press } from '../support/screen';

const { teacher, blankPupil } = PEOPLE;

const rows = (page: Page) => page.locator('app-team, app-referrals').getByRole('listitem');

/**
 * Row index 19 is the twentieth, so the first page must be there before the end marker is scrolled
 * into view to bring the next. It therefore needs a list of at least 20 rows.
 */
async function expectAllRows(page: Page, count: number): Promise<void> {
  await expect(rows(page).nth(19)).toBeAttached();
  await page
    .locator('app-team, app-referrals')
    .locator('app-list-end')
    .evaluate((end) => end.scrollIntoView());
  await expect(rows(page)).toHaveCount(count);
}

for (const device of ['phone', 'tablet'] as const) {
  test(`a teacher looks through his team on a ${device}, and binds a pupil`, async ({ user }) => {
    const page = await user(teacher, { device, path: '/#/settings' });
    await page.getByRole('button', { name: '我的团队' }).click();
    const summary = page.locator('app-team .summary');
    await expect(summary).toHaveText(/近一周.*收入 \+163\.90.*成员 \+5/);
    await press(page, '近一周');
    await press(page, '最近一月');
    await expect(summary).toHaveText(/近一月.*收入 \+321\.60.*成员 \+10/);

    await expectAllRows(page, 25);
    await page.getByPlaceholder('姓名检索').fill('王');
    await expect(rows(page)).toHaveText([/王老师/, /王梓萱/, /王思远/]);
    await press(page, '清除');
    // Clearing the search starts the list over at its first page, although 25 rows had been loaded
    // before.
    await expect(rows(page)).toHaveCount(20);

    await press(page, '人员绑定');
    const tick = page.getByRole('checkbox', { name: '已添加' });
    await page.getByPlaceholder('手机号查询').fill(teacher.id);
    // A plain click, because check() would fail when the box stays unticked, as it must here.
    await tick.click();
    await expectToast(page, '不能绑定自己');
    await expect(tick).not.toBeChecked();
    await page.getByPlaceholder('手机号查询').fill(blankPupil.id);
    await expect(page.getByRole('dialog', { name: '人员绑定' })).toContainText(blankPupil.name);
    await tick.click();
    await expect(rows(page).last()).toContainText(blankPupil.name);
    await page.goBack();
    await expect(tick).toHaveCount(0);
    await expectAllRows(page, 26);
  });
}

test('whoever follows the invitation’s code joins the team', async ({ user, visitor, server }) => {
  const page = await user(teacher, { path: null });
  // Only the first request fails. The dialog then shows the message as a button, and pressing it
  // fetches the real code.
  await page.route('**/getMySpreadCode', (route) => route.fulfill({ json: { code: 500, msg: '稍后再试' } }), {
    times: 1,
  });
  await page.goto('/#/team');
  await press(page, '邀请二维码');
  const dialog = page.getByRole('dialog', { name: '邀请' });
  await dialog.getByRole('button', { name: '稍后再试' }).click();
  await expect(dialog).toContainText(teacher.name);

  const link = `${server.url}/velko/reg?spreadCode=6CH4X8`;
  // Lists the dark squares row by row as path moves: one at column 4, row 4 gives "M4 4". The
  // drawn path must have the same moves in the same order.
  const darkSquares = encode(link, { ecc: 'M', border: 4 }).data.flatMap((row, y) =>
    row.flatMap((isDark, x) => (isDark ? [`M${x} ${y}`] : [])),
  );
  const drawn = await dialog.locator('app-qr-code path').getAttribute('d');
  expect(drawn?.match(/M\d+ \d+/g)).toEqual(darkSquares);

  const invited = await visitor({ path: link, storage: { isAgreeVelkoPrivacy: 'yes' } });
  await logInOnPage(invited, server, '13900005678');
  await expectRoute(invited, '/guide');
  await page.reload();
  // The new member is named after the last four digits of the phone number that logged in.
  await expect(rows(page).first()).toContainText('用户5678');
});

test('the list of referrals searches on request, and pages on afterwards', async ({ user }) => {
  const page = await user(teacher, { path: '/#/phone/home/referrals' });
  await expect(page.getByText('条记录')).toHaveText('检索到25条记录');
  await page.getByPlaceholder('姓名检索').fill('老师');
  // Typing alone must not filter: all 25 rows remain until the search button is pressed.
  await expectAllRows(page, 25);
  await press(page, '检索');
  await expect(rows(page)).toHaveText(Array.from({ length: 5 }, () => /老师\s+老师/));
  await page.getByPlaceholder('姓名检索').fill('');
  await press(page, '检索');
  await expectAllRows(page, 25);
});
