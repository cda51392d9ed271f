/*
 * Puts questions from a goods' detail page, by the minute, at a fixed price and singly, and
 * follows each one to the teachers it rings at or to its cancelling. Every test opens its pages
 * through the `user` fixture, posts the question with `askBy`, and uses the id it answers to
 * compare the server's record with what the pages show. Pages opened with `clock: true` have a
 * clock that the test moves forward, so a search of several minutes passes in moments. The order
 * of waiting and acting matters throughout, because toasts and responses can come and go quickly.
 */
import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import { GOODS } from '../../server/seeds/goods-table';
import { walletOf } from '../support/asking';
import { expectOnline, questionOf } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test } from '../support/fixtures';
import { detailOf } from '../support/goods-detail';
import { WITHOUT_TIPS } from '../support/lesson';
import { button, doubleTap } from '../support/screen';

const { pupil, teacher, secondTeacher, thirdTeacher } = PEOPLE;
const { service, withoutVideo, free } = GOODS;
const FOR_LESSON = { permissions: ['camera', 'microphone'], storage: WITHOUT_TIPS };

const offer = (page: Page) => page.locator('app-incoming');
const dialog = (page: Page) => page.getByRole('dialog', { name: '派单' });
const hourglass = (page: Page) => page.getByTitle('中止派单');

/** Taps the button that asks, and answers the question's id. */
async function askBy(page: Page, name: string): Promise<string> {
  // The wait for the response starts together with the click; begun afterwards, it could miss a
  // quick answer and hang.
  const [response] = await Promise.all([page.waitForResponse('**/questions/ask'), button(page, name).click()]);
  await expect(dialog(page)).toBeVisible();
  return ((await response.json()) as Data<string>).data;
}

test('a question by the minute rings at the owner and the staff alone, and leads into the lesson', async ({
  user,
  server,
}) => {
  const [she, owner, staff, stranger] = await Promise.all([
    user(pupil, { ...FOR_LESSON, path: detailOf(service), clock: true }),
    user(teacher),
    user(thirdTeacher, { ...FOR_LESSON, device: 'tablet' }),
    user(secondTeacher),
  ]);
  await expectOnline(server, pupil, teacher, secondTeacher, thirdTeacher);
  await doubleTap(button(she, '开始提问'));
  const id = await askBy(she, '计时提问');
  await expect(dialog(she)).toContainText('派单中');
  for (const page of [owner, staff]) await expect(offer(page)).toContainText(pupil.name);
  // An absence passes at once, so it is checked only after the offer has shown at the other two;
  // checked earlier, it would prove nothing.
  await expect(offer(stranger)).toHaveCount(0);

  await button(staff, '抢 答').click();
  // The room is the question's id behind an A. The closing & ends the match, so id 12 fits `A12&`
  // but not `A123&`.
  for (const page of [she, staff]) await expectRoute(page, new RegExp(`^/tutor\\?roomId=A${id}&`));
  expect(await questionOf(server, pupil, id)).toMatchObject({ batch: '1', money: 2, answererId: thirdTeacher.id });
});

test('the fixed price is paid once; a search that nobody takes is given up by the hourglass', async ({
  user,
  server,
}) => {
  // The balance is read before the page can pay, so the later check compares a difference and
  // doesn't depend on the seeded sum.
  const { usable } = await walletOf(server, pupil);
  const page = await user(pupil, { path: detailOf(withoutVideo), clock: true });
  await button(page, '开始提问').click();
  await button(page, '包教包会').click();
  await answerAlert(page, { message: '您确认支付一口价吗?' }, '确认');
  await expect(page.locator('goods-footer')).toContainText('包会提问');

  // After the reload the purchase has to come from what was kept, not from the page's memory.
  // Asking then must not charge again: the balance stays one `prices.fixed` below the start,
  // compared with a tolerance for fractions.
  await page.reload();
  const id = await askBy(page, '包会提问');
  expect((await walletOf(server, pupil)).usable).toBeCloseTo(usable - withoutVideo.prices.fixed);

  // The toast is awaited while the clock jumps, so a short-lived one is not missed. One minute is
  // skipped, and the text names the nine that are left.
  await Promise.all([expectToast(page, '9分钟内持续派单中,请留意'), page.clock.fastForward(60_000)]);
  await hourglass(page).click();
  await answerAlert(page, { header: '提问正在派单', message: '是否中止派单?' }, '确认');
  await expect.poll(() => questionOf(server, pupil, id)).toMatchObject({ kinds: '-2', state: '-2' });
  // A tap counts only once the page has heard of the cancel too.
  await expect(async () => {
    // A dispatched event skips the checks for visibility and overlap, so a try doesn't get stuck
    // on them. The short timeout ends a tap that had no effect, and `toPass` taps again.
    await button(page, '包会提问').dispatchEvent('click');
    await expect(dialog(page)).toBeVisible({ timeout: 1000 });
  }).toPass();
});

test('a search goes along to another goods, and its lesson outlasts the ten minutes', async ({ user, server }) => {
  const she = await user(pupil, { ...FOR_LESSON, path: detailOf(service), clock: true });
  await expectOnline(server, pupil);
  await button(she, '开始提问').click();
  const id = await askBy(she, '单次提问');
  await expect(dialog(she)).toContainText('通知Zefo上线中');
  await she.clock.fastForward(60_000);
  await she.goto(detailOf(free));
  await expect(she.getByRole('heading', { name: free.title })).toBeVisible();
  await expect(hourglass(she)).toBeVisible();
  // With a search still running, the other goods' button answers with a toast instead of opening a
  // second question.
  await Promise.all([expectToast(she, '正在呼叫中,请稍稍...'), button(she, '开始提问').click()]);

  // The teacher opens the app only now, more than a minute of page time into the search, so the
  // offer has to reach somebody who comes late.
  const he = await user(teacher, FOR_LESSON);
  await button(he, '抢 答').click();
  await expectRoute(she, '/tutor');
  // Collects cancel requests before the clock jumps ten minutes. An empty list at the end shows
  // that the search's time limit no longer acts once the lesson has begun.
  const cancels: string[] = [];
  she.on('request', (request) => request.url().endsWith('/questions/cancel') && cancels.push(request.url()));
  await she.clock.fastForward(600_000);
  await expect(she.locator('app-dispatch-hourglass button')).toHaveCount(0);
  expect(await questionOf(server, pupil, id)).toMatchObject({ answererId: teacher.id });
  expect(cancels).toEqual([]);
});
