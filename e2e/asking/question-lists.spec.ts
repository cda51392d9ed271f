/*
 * Follows the lists of questions that pupils and teachers keep: paging, deleting, reading,
 * choosing a person or a label, and catching up after news. Most tests open a device with a
 * prepared storage, change something by a tap or by a direct call to the server, and then look at
 * the cards on screen. Calls to the server stand for the other person, so a change that shows
 * afterwards has not come from a tap on the page. Where news must arrive by push, `expectOnline`
 * comes first.
 */
import type { Page } from '@playwright/test';
import { LABELS } from '../../server/seeds/catalogue';
import { PAST_QUESTIONS } from '../../server/seeds/question-table';
import { SIGNINGS } from '../../server/seeds/signing-table';
import { TASKS } from '../../server/seeds/task-table';
import { addPhoto, askSheet, holdTime, openAskSheet, posted, tapInSheet, walletOf } from '../support/asking';
import { messages, postTask } from '../support/chat';
import { ask, connectPushes, expectOnline, questionOf } from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectRoute, test, topModal } from '../support/fixtures';
import { WITHOUT_TIPS, roomOf } from '../support/lesson';
import { acknowledge } from '../support/login';
import type { LocalServer } from '../support/local-server';
import { control } from '../support/media-workbench';
import { press, pullDown } from '../support/screen';
import { dropRequests, holdRequests, loseAnswers } from '../support/weak-line';

const { pupil, secondPupil, teacher, secondTeacher, blankTeacher } = PEOPLE;
const TAB = '/#/phone/questions';
const DELETION = { header: '删除确认', message: '您确认删除吗?' };
/**
 * Options for a device that starts on the question tab in the answering mode, with the list
 * standing on the given label.
 */
const answering = (currentLabelName: string) => ({
  path: TAB,
  storage: { currentQuestionModel: 'answerer', currentLabelName, ...WITHOUT_TIPS },
});

/**
 * Pages that lie beneath the current one can stay in the document, so `:visible` keeps their cards
 * out of the count. Without `hasText` every visible card matches.
 */
const cards = (page: Page, hasText?: string) => page.locator('app-question-card:visible', { hasText });
const open = (page: Page, hasText: string) =>
  cards(page, hasText).first().getByRole('button', { name: hasText }).click();
const face = (page: Page, name: string) => page.locator('[app-face]:visible', { hasText: name });
/** The chip of the label that the list on screen stands on. */
const chosen = (page: Page) => page.locator('app-phone-questions .chip.selected:visible');
/** The teacher answers this task, which he holds. */
const explain = (server: LocalServer, questionId: string) =>
  server.ok(teacher.id, 'POST /velko/questionsQueue/complete', {
    questionId,
    duration: 6,
    voiceUrl: `${server.url}/voice.m4a`,
    content: '{"cmdList":[]}',
  });
/**
 * Bringing the end of the list into view is what makes it read its next page.
 */
const scrollToEnd = (page: Page) => page.locator('app-list-end:visible').scrollIntoViewIfNeeded();

test('a pupil pages through her questions, reads one, deletes one, and finds picture and teacher', async ({
  user,
  server,
}) => {
  // Read before the task is posted. That the wallet equals this after the deletion shows that
  // posting and deleting together cost nothing.
  const before = await walletOf(server, pupil);
  await postTask(server, pupil);
  // Counted with the new task in it, so `total - 1` cards are left once it is deleted.
  const { total } = await server.ok<{ total: number }>(pupil.id, `GET /velko/questions/asker?labelName=数学`);
  const page = await user(pupil, { path: TAB });
  await expect(cards(page)).toHaveCount(10);

  await cards(page).first().getByLabel('删除').click();
  await answerAlert(page, DELETION, '确认');
  await expect(cards(page)).toHaveCount(9);
  expect(await walletOf(server, pupil)).toEqual(before);
  // The first page holds 10 cards and the deletion leaves 9. The list then reads its beginning
  // again, so the next page makes 20 and not 19, and the last one ends at `total - 1`.
  for (const count of [20, total - 1]) {
    // The list reads itself again after the deletion, and the row that follows moves its end away.
    await expect(async () => {
      await scrollToEnd(page);
      // The short limit brings the loop back to scrolling soon. With a long one, a single scroll
      // that missed the end would use up the time.
      await expect(cards(page)).toHaveCount(count, { timeout: 2000 });
    }).toPass();
  }

  const unread = cards(page).filter({ has: page.getByLabel('有未读消息') });
  // A single pattern accepts exactly one element, so this also says that no other card is unread.
  await expect(unread).toHaveText(/实时答疑\s*已结算\s*1天前\s*6分12秒/);
  // The wait begins before the tap, or a quick answer would be missed. It is over before she goes
  // back, so that the list can't be read again with the old mark.
  const isRead = page.waitForResponse('**/setRead');
  await unread.getByRole('button', { name: '实时答疑' }).click();
  await expect(messages(page)).toContainText(['两道同类的题']);
  await isRead;
  await press(page, '返回');
  // All the pages read so far must still be there, not just the first ten cards.
  await expect(cards(page)).toHaveCount(total - 1);
  await expect(unread).toHaveCount(0);

  await cards(page).getByLabel('查看题目').first().click();
  await expect(topModal(page).locator('app-preview')).toBeVisible();
  // Going back closes the picture only. The list stays, as the next step taps one of its cards.
  await page.goBack();
  await expect(topModal(page)).toHaveCount(0);
  await cards(page).getByLabel(`${teacher.name}的主页`).first().click();
  await expectRoute(page, new RegExp(`^/tea-profile\\?userId=${teacher.id}&answererId=\\d+$`));
});

test('a pupil gives a task to a teacher whom she has signed, and to no other', async ({ user, server }) => {
  // The teacher shows as online only while a device of his is connected. It may go once the mark
  // has been seen, because the steps after that don't need it.
  const device = await connectPushes(server, secondTeacher.id);
  const storage = { currentLabelCode: LABELS.english.labelCode };
  const page = await user(pupil, { path: TAB, storage, permissions: ['camera'] });
  await expect(face(page, secondTeacher.name).getByLabel('在线')).toBeVisible();
  await device.endAsync();

  // This teacher has been asked for a signing but hasn't agreed yet, so the question is refused
  // before the camera opens.
  await face(page, SIGNINGS.requested.teacher.name).click();
  await press(page, '拍照提问');
  await acknowledge(page, '待签约，不能发起此操作');
  await face(page, secondTeacher.name).click();
  await press(page, '拍照提问');
  await page.locator('app-camera').getByRole('button', { name: '拍照' }).click();
  // There is no button for asking here: confirming the crop sends the question, so that tap is
  // handed to `posted`, which answers with the id.
  const id = await posted(page, () => control(page, '裁剪').click());
  await expectRoute(page, new RegExp(`^/chat\\?questionId=${id}$`));
  await press(page, '返回');
  await expect(cards(page, '答疑中').getByLabel(`${secondTeacher.name}的主页`)).toBeVisible();
  // The card stands at "答疑中" in his list although he has accepted nothing, so the task went
  // straight to him.
  await expect(cards(await user(secondTeacher, answering('英语')), '答疑中')).toHaveText(/视频讲解/);
});

test('a photograph that has not left with the pupil is given up aloud, one that may have arrived is not', async ({
  user,
  server,
}) => {
  const storage = { currentLabelCode: LABELS.english.labelCode };
  const page = await user(pupil, { path: TAB, storage, permissions: ['camera'] });
  const photograph = async () => {
    await press(page, '拍照提问');
    await page.locator('app-camera').getByRole('button', { name: '拍照' }).click();
    await control(page, '裁剪').click();
  };
  const leave = async () => {
    await page.getByRole('tab', { name: '我的' }).click();
    await expect(page.getByText('获赞与收藏')).toBeVisible();
  };
  let isTold = false;
  const notice = page.locator('ion-toast').getByText('提问尚未发出，已取消');
  // Listens in the background for the whole test, without a time limit, because the notice is a
  // toast that may come and go between two steps. `isTold` turns true only when it has been seen.
  const telling = notice.waitFor({ timeout: 0 }).then(() => (isTold = true));

  await face(page, secondTeacher.name).click();
  // The task may reach the server, but its answer is lost, and the lists that could tell whether
  // it arrived are dropped as well. So the page can't know, and must not say that the question was
  // cancelled.
  const deaf = [await loseAnswers(page, '**/questionsQueue/apply'), await dropRequests(page, '**/questions/asker?*')];
  await photograph();
  await expect(page.getByRole('button', { name: '提交失败' })).toBeVisible();
  await leave();
  await page.getByRole('tab', { name: '问答' }).click();
  await expect(page.getByRole('button', { name: '拍照提问' })).toBeEnabled();
  for (const line of deaf) await line.mend();

  // This time the photograph itself is held on its way, so the question can't have been sent when
  // she leaves.
  const slow = await holdRequests(page, `http://127.0.0.1:${server.port + 1}/`);
  await photograph();
  await slow.met;
  // Checked only now, to give a wrong notice from the first departure time to appear, but before
  // the second departure, which must bring it.
  expect(isTold).toBe(false);
  await leave();
  await telling;
  // Released only after the notice, since the photograph must not get through before she has left.
  await slow.mend();
});

test('a teacher sees a rating arrive, narrows his list to one pupil and calls her', async ({ user, server }) => {
  const permissions = ['camera', 'microphone'];
  const she = await user(pupil, { permissions });
  await expectOnline(server, pupil);
  const he = await user(secondTeacher, { ...answering('英语'), permissions });
  await expect(he.getByRole('button', { name: '英语', exact: true })).toHaveCount(1);
  await expect(cards(he)).toHaveText([/待评价/]);
  // His line has to stand before the rating is given, as he does nothing himself that would make
  // the list change.
  await expectOnline(server, secondTeacher);
  const rating = { questionId: PAST_QUESTIONS.toBeRated.id, stars: 4, evaluateDesc: '{"solved":true}' };
  await server.ok(pupil.id, 'POST /velko/questions/evaluate', rating);
  await expect(cards(he, '已结算').getByLabel('4星')).toBeVisible();

  const { waiting, signed } = SIGNINGS;
  async function leaveProfile(offering: string): Promise<void> {
    // A trial click waits until the button could be pressed but doesn't press it. A real one would
    // refuse or end the signing that the later steps need.
    await he.getByText(offering).click({ trial: true });
    await press(he, '返回');
    // The profile must be gone before the next step, which looks for cards and faces on the page
    // beneath.
    await expect(he.locator('app-askers-detail')).toHaveCount(0);
  }
  await he.getByRole('button', { name: '待签约' }).click();
  await expectRoute(he, new RegExp(`^/stu-profile\\?userId=${waiting.asker.id}&answererId=${waiting.id}$`));
  await leaveProfile('- 拒 约');
  await cards(he).getByLabel(`${pupil.name}的主页`).click();
  await expectRoute(he, new RegExp(`^/stu-profile\\?userId=${pupil.id}&answererId=${signed.id}$`));
  await leaveProfile('- 解 约');

  const callButton = he.getByLabel('呼叫');
  await face(he, waiting.asker.name).click();
  // The waiting pupil has no cards, so an empty list shows that it was narrowed to her, and
  // without a signing she can't be called.
  await expect(cards(he)).toHaveCount(0);
  await expect(callButton).toBeDisabled();
  await face(he, pupil.name).click();
  await expect(cards(he)).toHaveCount(1);
  await callButton.click();
  await she.getByRole('button', { name: '接 听' }).click();
  // The call brings both into a room whose id begins with C, while the room of a question begins
  // with A.
  for (const page of [she, he]) await expectRoute(page, /^\/tutor\?roomId=C/);
});

test('a search goes on beneath the list: taken, it leads into the room and back; deleted, it is over', async ({
  user,
  server,
}) => {
  const page = await user(pupil, { storage: WITHOUT_TIPS, clock: true });
  const pass = await holdTime(page);
  // Asks, lets the 60 of the timer run out and closes the sheet without confirming, which leaves
  // the search going on. Answers with the question's id.
  async function askInBackground(): Promise<string> {
    await openAskSheet(page);
    await addPhoto(page);
    const id = await posted(page);
    await expect(page.getByRole('timer')).toHaveText('60');
    await pass(60);
    await expect(page.getByRole('button', { name: '确认(10)' })).toBeVisible();
    await tapInSheet(page, '关闭');
    await expect(askSheet(page)).toHaveCount(0);
    return id;
  }

  await askInBackground();
  await page.getByRole('tab', { name: '问答' }).click();
  // The first search is still shown as "派单中" after the sheet was closed, and is ended from its
  // card.
  await cards(page, '实时答疑').filter({ hasText: '派单中' }).getByLabel('删除').click();
  await answerAlert(page, DELETION, '确认');
  await expect(cards(page, '实时答疑').filter({ hasText: '派单中' })).toHaveCount(0);

  // A search that was still followed would ask whether to give way.
  const id = await askInBackground();
  const device = await connectPushes(server, teacher.id);
  // Tries again until the server lets the teacher have the question; any other code only leads to
  // the next try.
  await expect.poll(async () => (await server.api(teacher.id, 'POST /velko/questions/grab', { id })).code).toBe(200);
  await device.endAsync();
  // Nobody has tapped on her page: the room opens because the search was still being followed.
  await expect(roomOf(page)).toBeVisible();
  await pass(600);
  await page.goBack();
  await expect(roomOf(page)).toHaveCount(0);
  // Pulling reads the list again, so that the card shows the state it has after the grab.
  await pullDown(page);
  await open(page, '答疑中');
  // For an id of 57 the route begins `/tutor?roomId=A57&type=answer&key=57&initiator=0`. The
  // pattern has no end mark, so more parameters may follow.
  await expectRoute(page, new RegExp(`^/tutor\\?roomId=A${id}&type=answer&key=${id}&initiator=0`));
  expect(await questionOf(server, pupil, id)).toMatchObject({ kinds: '0', state: '1' });
});

test('what she asks from the home shows once in her own list, and moves no list on her other device', async ({
  user,
}) => {
  const storage = { currentLabelCode: LABELS.maths.labelCode };
  // Both devices belong to the same pupil and start on maths, so a list that moves can be told
  // from one that stays.
  const [page, other] = await Promise.all([
    user(pupil, { path: TAB, storage, clock: true }),
    user(pupil, { path: TAB, storage }),
  ]);
  const pass = await holdTime(page);
  await expect(chosen(page)).toHaveText('数学');
  await page.getByRole('tab', { name: '首页' }).click();
  await openAskSheet(page);
  await tapInSheet(page, '物理');
  await addPhoto(page);
  const id = await posted(page);
  await expect(page.getByRole('timer')).toHaveText('60');
  await pass(60);
  // Nobody took the question within the 60, so she turns it into a task. The chat opens under the
  // id that the question already had.
  await press(page, '发布讲解任务', '确认(10)');
  await expectRoute(page, new RegExp(`^/chat\\?questionId=${id}$`));
  await press(page, '返回');
  await page.getByRole('tab', { name: '问答' }).click();
  // She asked under physics, so on this device the list follows her there from maths.
  await expect(chosen(page)).toHaveText('物理');
  await expect(cards(page).first()).toHaveText(/视频讲解\s*派单中\s*刚刚/);

  // She goes back to maths by hand. Reading again must not carry the list to physics a second
  // time, nor move the other device, where nothing was asked.
  await press(page, '数学');
  for (const list of [page, other]) {
    // Waiting for the answer makes sure that the label is judged after a fresh reading and not
    // before it.
    await Promise.all([list.waitForResponse(/questions\/asker/), pullDown(list)]);
    await expect(chosen(list)).toHaveText('数学');
  }
});

test('an explanation that came while she was elsewhere shows at her next visit, under the same label', async ({
  user,
  server,
}) => {
  const page = await user(pupil, { path: TAB, storage: { currentLabelCode: LABELS.physics.labelCode } });
  await expect(cards(page, '答疑中')).toHaveCount(1);
  await page.getByRole('tab', { name: '我的' }).click();
  // The list must have been left before the explanation comes, or it would be on screen when the
  // news arrives.
  await expectRoute(page, '/phone/mine');
  await explain(server, TASKS.held.id);
  await page.getByRole('tab', { name: '问答' }).click();
  await expect(cards(page, '答疑中')).toHaveCount(0);
  await expect(chosen(page)).toHaveText('物理');
});

test('an explanation that came while her line was dead shows once that is back', async ({ user, server, newLine }) => {
  // The page reaches the server through this line, while `explain` calls the server directly and
  // so still works when the line is silent.
  const line = await newLine();
  const storage = { currentLabelCode: LABELS.physics.labelCode };
  const page = await user(pupil, { path: TAB, storage, baseURL: line.url });
  await expect(cards(page, '答疑中')).toHaveCount(1);
  // Her push line must have stood once, so that the test is about a line that breaks and not about
  // a first connection.
  await expectOnline(server, pupil);
  line.fallSilent();
  await explain(server, TASKS.held.id);
  line.comeBack();
  // There is no tap, pull or reload here: the return of the line alone must bring the list up to
  // date.
  await expect(cards(page, '答疑中')).toHaveCount(0);
});

test('a task that he accepts among all shows once in his own list', async ({ user }) => {
  const page = await user(teacher, answering('数学'));
  await expect(chosen(page)).toHaveText('数学');
  await page.getByRole('tab', { name: '首页' }).click();
  // The task belongs to physics while his own list stands on maths, so it can be found under "全部"
  // without touching that list.
  await press(page, '全部');
  await page.getByRole('article').filter({ hasText: '拉力的力臂' }).getByRole('button').first().click();
  await answerAlert(page, { header: '接单确认', message: '您确认承接此单吗?' }, '确认');
  await expectRoute(page, new RegExp(`^/marking\\?key=${TASKS.open.id}$`));
  await press(page, '退出');
  // The two labels are separate: the hall stays on "全部", while his own list moves to the label of
  // the accepted task.
  await expect(page.locator('tasks-pool .chip.selected')).toHaveText('全部');
  await page.getByRole('tab', { name: '问答' }).click();
  await expect(chosen(page)).toHaveText('物理');
  await expect(cards(page, '答疑中').first()).toBeVisible();
});

test('the history reads on past a page that nobody took, and stays under its label when news come', async ({
  user,
  server,
}) => {
  await server.ok(teacher.id, 'POST /velko/questionsQueue/grab', { id: TASKS.rewarded.id });
  // Twenty cancelled questions lie on top of the task that was taken. The history doesn't show
  // them, so it has to read on until it finds a row to show. Each is cancelled before the next is
  // asked.
  for (let count = 0; count < 20; count++)
    await server.ok(secondPupil.id, 'POST /velko/questions/cancel', { id: await ask(server, secondPupil) });
  const page = await user(secondPupil, { path: '/#/records', device: 'tablet' });
  // The list form of the pattern also fixes the number: one card, and none of the cancelled ones.
  await expect(cards(page)).toHaveText([new RegExp(`视频讲解\\s*￥5\\s*答疑中\\s*${teacher.name}`)]);
  await press(page, '英语');
  await expect(page.getByText('未找到符合条件的记录')).toBeVisible();

  await expectOnline(server, secondPupil);
  // The cancellation must make the page read its list again. The wait starts along with it, and
  // only then is the label checked.
  await Promise.all([
    page.waitForResponse(/questions\/asker/),
    server.ok(teacher.id, 'POST /velko/questionsQueue/cancel', { questionId: TASKS.rewarded.id }),
  ]);
  await expect(page.locator('.chip.selected')).toHaveText('英语');
});

test('both lists say when the server is away, and recover by their retry', async ({ user }) => {
  // No page is opened yet, so that the very first requests already meet the dropped line.
  const page = await user(blankTeacher, { path: null });
  const line = await dropRequests(page, /user(Asker|Answerer)\/my/);
  await page.goto('/#/phone/home/questions');
  // One of the two lists is hidden behind the other, hence `includeHidden`. The taps below leave
  // it out and so find just the button of the list in front.
  await expect(page.getByRole('button', { name: '重试', includeHidden: true })).toHaveCount(2);
  await line.mend();

  await page.getByRole('button', { name: '重试' }).click();
  await expect(page.getByRole('button', { name: '请定制兴趣标签' })).toBeVisible();
  await press(page, '我答');
  // The line has been back since the first retry, yet this list still waits for its own.
  await page.getByRole('button', { name: '重试' }).click();
  await expect(page.getByText('您未提交审核')).toBeVisible();
  await press(page, '请添加标签');
  await expectRoute(page, '/phone/home/questions/tea-labels');
});
