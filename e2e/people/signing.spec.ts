/*
 * Follows the signing between pupils and teachers from both sides: applying, accepting, refusing,
 * ending, and the trial call made from the same search. Two people usually act in turn, and each
 * step is checked by the label on a row, the number on a tab or the count of free signing slots.
 * Phone and tablet show the same functions as pages or as modals, so the small locators at the top
 * are written to work with both. Toasts are awaited together with the press that causes them, as
 * they may not stay long.
 */
import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { FinanceOrder } from '@/records/finance';
import { LABELS } from '../../server/seeds/catalogue';
import { PLANS } from '../../server/seeds/plan-table';
import { BADLY_RATED, PHYSICS_TEACHERS, SIGNINGS, UNRATED, WAITING_PUPIL } from '../../server/seeds/signing-table';
import { askSheet, openAskSheet, tapInSheet } from '../support/asking';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import type { LocalServer } from '../support/local-server';

const { pupil, secondTeacher, thirdTeacher } = PEOPLE;
const IN_SETTINGS_AS_ANSWERER = { path: '/#/settings', storage: { currentQuestionModel: 'answerer' } };

/**
 * The name must match in full, so a tab reading 待签 is not found while it reads 待签(1); tests use
 * this to prove that a count has gone back to nothing. The last match is taken because covered
 * screens can remain in the document before the one on top.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last();
const cards = (page: Page) => page.locator('app-answerer-search .card');
const card = (page: Page, { name }: { name: string }) => cards(page).filter({ hasText: name });
const row = (page: Page, { name }: { name: string }) => page.locator('button.row:visible', { hasText: name });
/**
 * Waits until the profile has left the document, since its buttons would otherwise still be the
 * last match for the next lookup.
 */
const leaveProfile = async (page: Page) => {
  await page.goBack();
  await expect(page.locator('app-profile-view')).toHaveCount(0);
};

/**
 * The query sits behind the hash and carries Chinese label names, which URLSearchParams encodes.
 */
function address(path: string, { id }: { id: string }, { labelCode, labelName }: typeof LABELS.maths): string {
  return `/#/${path}?${new URLSearchParams({ memId: id, labelCode, labelName })}`;
}

/**
 * Takes two calls: the first creates an order, the second settles that order from the pupil's
 * balance, so she needs enough money in it.
 */
async function buySciencePlan(server: LocalServer): Promise<void> {
  const purchase = { memId: PLANS.science.id, cycleType: 'm', renewFlag: '0' };
  const { data } = await server.ok<Data<FinanceOrder>>(pupil.id, 'POST /velko/member/buy', purchase);
  await server.ok(pupil.id, 'POST /velko/finance/balancePay', { orderId: data.id });
}

async function endSigning(page: Page): Promise<void> {
  await button(page, '- 解 约').click();
  // The toast is watched from before the confirmation, so it can't come and go unseen.
  await Promise.all([expectToast(page, '解约成功'), answerAlert(page, { header: '确认解约' }, '确认')]);
  await leaveProfile(page);
}

test('a pupil signs a teacher from the ask sheet, can then choose her, and ends it', async ({ user, server }) => {
  test.slow();
  await buySciencePlan(server);
  const [asker, answerer] = await Promise.all([user(pupil), user(thirdTeacher, IN_SETTINGS_AS_ANSWERER)]);
  // The card is expected to say that the teacher is online, which holds only once the server knows
  // of her connection.
  await expectOnline(server, thirdTeacher);
  await openAskSheet(asker);
  await tapInSheet(asker, '数学');
  await tapInSheet(asker, '签约答主');
  await expect(asker.getByText('2 签约权可用')).toBeVisible();
  await expect(cards(asker)).toHaveText([/在线.*何老师/]);

  // A double click must count as one application: the free slots go from 2 to 1, not to 0.
  await Promise.all([expectToast(asker, '签约申请提交成功'), button(asker, '申请签约').dblclick()]);
  await expect(card(asker, thirdTeacher)).toContainText('已签约');
  await expect(asker.getByText('1 签约权可用')).toBeVisible();
  await button(asker, '已签(1)').click();
  // An application takes its slot and its place under this tab at once, though the teacher has not
  // yet agreed.
  await expect(row(asker, thirdTeacher)).toContainText('待签');

  await answerer.getByRole('button', { name: '答疑签约' }).click();
  await button(answerer, '待签(1)').click();
  await row(answerer, pupil).click();
  await button(answerer, '+ 签 约').click();
  await Promise.all([
    expectToast(answerer, '操作成功'),
    answerAlert(answerer, { message: '您确认通过签约吗？' }, '确认'),
  ]);
  await leaveProfile(answerer);
  await expect(button(answerer, '待签')).toBeVisible();
  await button(answerer, '已签').click();
  await expect(row(answerer, pupil)).toContainText(/初中 数学\s*在线/);
  // The signing is for maths, so the same pupil must vanish when the list is narrowed to physics.
  await button(answerer, '物理').click();
  await expect(row(answerer, pupil)).toHaveCount(0);

  await asker.goBack();
  await openAskSheet(asker);
  await tapInSheet(asker, '何老师 已签约,在线');
  await expect(askSheet(asker).getByRole('button', { name: '何老师', pressed: true })).toBeVisible();
  await tapInSheet(asker, '何老师 已签约,在线');
  await tapInSheet(asker, '签约答主');
  await button(asker, '已签(1)').click();
  await expect(row(asker, thirdTeacher)).toContainText('已签');
  await row(asker, thirdTeacher).click();
  await endSigning(asker);
  // Ending keeps the row and offers to delete it, while the slot is free again: the sheet opened
  // next shows 2, as before the application.
  await expect(row(asker, thirdTeacher)).toContainText('删除');

  await asker.goBack();
  await openAskSheet(asker);
  await expect(askSheet(asker)).toContainText('您有2个签约权');
});

test('on a tablet a teacher refuses one pupil and ends with another, each in a modal above the list', async ({
  user,
}) => {
  const answerer = await user(secondTeacher, { device: 'tablet', ...IN_SETTINGS_AS_ANSWERER });
  await answerer.getByRole('button', { name: '答疑签约' }).click();
  await button(answerer, '英语').click();
  await row(answerer, pupil).click();
  await endSigning(answerer);
  // The list lies uncovered once the profile closes, and must already be without the pupil whose
  // signing has ended.
  await expect(topModal(answerer)).toContainText('未找到任何记录');

  await button(answerer, '待签(1)').click();
  await row(answerer, WAITING_PUPIL).click();
  await button(answerer, '- 拒 约').click();
  await answerAlert(answerer, { header: '确认拒绝吗' }, '确认');
  // Refusing leaves the profile open and only takes the button away, so the test has to leave it
  // itself.
  await expect(button(answerer, '- 拒 约')).toHaveCount(0);
  await leaveProfile(answerer);
  await expect(button(answerer, '待签')).toBeVisible();

  const asker = await user(WAITING_PUPIL, {
    device: 'tablet',
    path: address('pad/stu/answerers', PLANS.english, LABELS.english),
  });
  await expect(asker.getByText('3 签约权可用')).toBeVisible();
  await button(asker, '已签').click();
  // A refusal is shown to the pupil rather than dropped, and she can apply again from the
  // teacher's profile, which turns the row back to pending.
  await expect(row(asker, secondTeacher)).toContainText('拒签');
  await row(asker, secondTeacher).click();
  await Promise.all([expectToast(asker, '签约申请提交成功'), button(asker, '+ 签 约').click()]);
  await leaveProfile(asker);
  await expect(row(asker, secondTeacher)).toContainText('待签');
});

// Each layout has its own route and its own wording on the button; the const assertion keeps the
// device names as literal types instead of plain strings.
for (const [device, path, apply] of [
  ['phone', 'tea-signing', '申请签约'],
  ['tablet', 'pad/stu/answerers', '签约申请'],
] as const) {
  test(`on a ${device} the search reaches every teacher once, and signs until the slots are used`, async ({
    user,
    server,
  }) => {
    await buySciencePlan(server);
    const page = await user(pupil, { device, path: address(path, PLANS.science, LABELS.physics) });
    const names = (teachers: { name: string }[]) => teachers.map(({ name }) => new RegExp(name));
    await expect(cards(page)).toHaveCount(20);
    for (const chip of ['同城', '参与公益']) await button(page, chip).click();
    await expect(cards(page)).toHaveText(names(PHYSICS_TEACHERS.filter((one) => one.isCharitable && !one.isFromAfar)));
    // Both chips are on at this point. One click turns the first off, three turn the second off,
    // on and off, so the full list must return. Dispatched events skip the usual waits, so
    // searches overlap and an outdated answer must not win or add its rows.
    for (const chip of ['同城', '参与公益', '参与公益', '参与公益']) await button(page, chip).dispatchEvent('click');
    await expect(cards(page)).toHaveCount(20);
    await page.locator('app-answerer-search app-list-end').scrollIntoViewIfNeeded();
    // The patterns fix number and order, so a teacher repeated or lost where the second batch
    // joins the first 20 fails here.
    await expect(cards(page)).toHaveText(names(PHYSICS_TEACHERS));
    // A rating of zero must not be mistaken for having none, which counts as 100%.
    await expect(card(page, BADLY_RATED)).toContainText('好评率:0%');
    await expect(card(page, UNRATED)).toContainText('好评率:100%');

    // She has signed the first of them on another label.
    const applyTo = (index: number) => cards(page).nth(index).getByRole('button', { name: apply }).click();
    // Two slots are free: index 0 leaves 1 and index 1 leaves 0. Waiting for each count keeps the
    // applications apart, and the third must then be turned down.
    for (const index of [0, 1]) {
      await applyTo(index);
      await expect(page.getByText(`${1 - index} 签约权可用`)).toBeAttached();
    }
    await applyTo(2);
    await answerAlert(page, { message: '签约权已用满，无法发起新的签约' }, '确认');
  });
}

test('a trial call rings only who is online, and takes both from the modal into the room', async ({ user, server }) => {
  const [caller, callee] = await Promise.all([
    user(pupil, { device: 'tablet', path: '/#/settings', permissions: ['camera', 'microphone'] }),
    user(thirdTeacher, { permissions: ['camera', 'microphone'] }),
  ]);
  await expectOnline(server, pupil, thirdTeacher);
  await caller.getByRole('button', { name: '答疑签约' }).click();
  // Waits for the expected mark before calling, so the press can't hit a result of the previous
  // search.
  const callFound = async ({ id, name }: { id: string; name: string }, mark: string) => {
    await caller.getByPlaceholder('账号检索').fill(id);
    await button(caller, '搜索').click();
    await expect(card(caller, { name }).first()).toContainText(mark);
    await button(caller, '试讲呼叫').dispatchEvent('click');
  };
  await callFound(SIGNINGS.requested.teacher, '离线');
  await callFound(thirdTeacher, '在线');
  // A single pattern allows a single call window: the attempt to reach the offline teacher must
  // not have left one behind.
  await expect(caller.locator('app-call')).toHaveText([/何老师/]);

  await button(callee, '接 听').click();
  await Promise.all([caller, callee].map((page) => expectRoute(page, '/tutor')));
  // The search was open in a modal on the tablet, and it must not stay in front of the room.
  await expect(caller.locator('ion-modal')).toHaveCount(0);
});
