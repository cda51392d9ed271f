import type { Page } from '@playwright/test';
import { readTimeline, secondsOf } from '@/records/board/recording';
import { TASKS } from '../../server/seeds/task-table';
import { walletOf } from '../support/asking';
import { LYING_PHONE, PHONE_SCREEN, TABLET_SCREEN, drawStroke, inkOf } from '../support/board';
import { postTask } from '../support/chat';
import { ask, expectOnline, questionOf } from '../support/dispatch';
import {
  RECORDING_TABLET,
  boardPicture,
  dragKnobTo,
  expectBoardPicture,
  replyTo,
  startRecording,
  stopRecording,
} from '../support/explanation';
import {
  PEOPLE,
  answerAlert,
  expect,
  expectRoute,
  expectToast,
  test,
  topModal,
  type VisitOptions,
} from '../support/fixtures';
import { devices, heardFrom, watchMedia } from '../support/media';
import { quarteredPicture } from '../support/sample-files';
import { press } from '../support/screen';

const { pupil, secondPupil, teacher } = PEOPLE;
const RED: [number, number, number] = [255, 0, 0];
const BLUE: [number, number, number] = [0, 0, 255];
const WHITE: [number, number, number] = [255, 255, 255];
const UNSAVED = { header: '警示', message: '讲解未保存，确认退出吗?' };
const HELD_TASK = `/#/marking?key=${TASKS.held.id}`;
const SEEDED_REPLAY = `/#/replay?key=${TASKS.answered.id}`;

const line = (x: number, y: number) => [
  { x, y },
  { x: x + 100, y },
];
const inked = async (page: Page, color: typeof RED) => (await inkOf(page, color)).pixels > 0;
const soundsPlaying = (page: Page) => page.evaluate(() => mediaLog.players.filter(({ paused }) => !paused).length);

async function watched(opening: Promise<Page>, path = '/'): Promise<Page> {
  const page = await opening;
  await watchMedia(page);
  await page.goto(path);
  return page;
}

async function drawIn(page: Page, color: string, x: number, y: number): Promise<void> {
  await press(page, '画笔');
  await press(page, color);
  await drawStroke(page, line(x, y));
}

/** The board's picture before the sheet is made to fit the window. */
const widthOnSheet = (page: Page) => boardPicture(page).evaluate((it: HTMLElement) => it.offsetWidth);

/** The middle of the red ink, in parts of the page's width. */
async function spotOfInk(page: Page): Promise<number[]> {
  const [{ x, y }, width] = [await inkOf(page, RED), await widthOnSheet(page)];
  return [x / width, y / width];
}

/** Seeks and pauses there. The gaps in the tests' recordings are longer than that takes. */
async function lookAt(page: Page, tick: number): Promise<void> {
  await dragKnobTo(page, tick);
  await page.getByRole('button', { name: '暂停' }).dispatchEvent('click');
  await expect(page.getByRole('button', { name: '播放' })).toBeVisible();
}

test('a teacher explains a task from the hall, and the pupil replays and rates it', async ({ user, server }) => {
  test.slow();
  const { id } = TASKS.rewarded;
  const tablet = await watched(user(teacher, { ...RECORDING_TABLET, path: null, clock: true }));
  const phone = await watched(user(secondPupil, { ...LYING_PHONE, path: null }));
  const { imgUrl } = await questionOf(server, teacher, id);
  const talkOn = () => tablet.clock.runFor(120_000);

  await press(tablet, '任务大厅');
  await press(tablet, '数学');
  await tablet.getByRole('article').filter({ hasText: secondPupil.name }).getByText('计件结算').click();
  await answerAlert(tablet, { message: '您确认承接此单吗?' }, '确认');
  await expectBoardPicture(tablet, imgUrl);

  await startRecording(tablet);
  await drawIn(tablet, '红色', 300, 200);
  await drawIn(tablet, '蓝色', 500, 300);
  await talkOn();
  await press(tablet, '删除');
  await drawStroke(tablet, [
    { x: 350, y: 200 },
    { x: 450, y: 400 },
  ]);
  await tablet.mouse.click(550, 300);
  await press(tablet, '删除');
  await drawIn(tablet, '蓝色', 700, 150);
  await press(tablet, '后退');
  const moved = await inkOf(tablet, RED);
  expect(moved.y).toBeCloseTo(400, -1);
  await talkOn();
  await press(tablet, '背景白纸');
  await talkOn();
  await press(tablet, '背景白纸');
  await tablet.getByLabel('相册').setInputFiles(await quarteredPicture(800, 600));
  await expect(tablet.getByRole('button', { name: '答1', pressed: true })).toBeVisible();
  await press(tablet, '放大');
  await press(tablet, '暂停');
  await talkOn();
  await press(tablet, '继续');
  await talkOn();
  await stopRecording(tablet);
  await expectOnline(server, secondPupil);
  await press(tablet, '保存提交');
  await expectRoute(tablet, '/pad/tea');
  expect(await devices(tablet)).toEqual({ audio: ['ended'], video: [] });
  expect(await soundsPlaying(tablet)).toBe(0);

  const reply = await replyTo(server, id);
  const timeline = readTimeline(reply.content);
  const tickOf = (code: string) => timeline.find((command) => command.code === code)!.timeSeconds;
  expect(timeline.map(({ code }) => code).join(' ')).toBe(
    '201 201 202 203 201 syncRevert 207 206 207 206 syncImage syncViewerZoom',
  );
  expect(reply.duration - secondsOf(tickOf('syncViewerZoom')), 'the pause is left out').toBeLessThan(240);

  await phone.getByText('答疑完毕,点击查看...').click();
  await expect(phone.getByRole('button', { name: '暂停' })).toBeVisible();
  await expect.poll(() => inked(phone, RED)).toBe(true);

  await lookAt(phone, tickOf('syncViewerZoom') + 40);
  await expectBoardPicture(phone, reply.imgUrl);
  expect(await widthOnSheet(phone)).toBeCloseTo(1.1 * PHONE_SCREEN.sw, 0);
  await lookAt(phone, tickOf('207') + 40);
  await expect.poll(() => inked(phone, WHITE)).toBe(true);
  await lookAt(phone, tickOf('syncRevert') + 40);
  await expectBoardPicture(phone, imgUrl);
  expect(await widthOnSheet(phone)).toBeCloseTo(PHONE_SCREEN.sw, 0);
  const { width } = (await boardPicture(phone).boundingBox())!;
  expect((width * TABLET_SCREEN.sh) / TABLET_SCREEN.sw, 'the whole tablet shows').toBeLessThan(PHONE_SCREEN.sh);
  await expect
    .poll(() => Promise.all([RED, BLUE, WHITE].map((color) => inked(phone, color))))
    .toEqual([true, false, false]);
  const replayed = await inkOf(phone, RED);
  for (const axis of ['x', 'y'] as const)
    expect(replayed[axis] / PHONE_SCREEN.sw).toBeCloseTo(moved[axis] / TABLET_SCREEN.sw, 2);

  await lookAt(phone, 40);
  await expect.poll(() => inked(phone, BLUE)).toBe(true);
  expect((await inkOf(phone, RED)).y / PHONE_SCREEN.sw, 'before its move').toBeCloseTo(200 / TABLET_SCREEN.sw, 2);

  const unpaid = await walletOf(server, teacher);
  await press(phone, '退出');
  await expect(phone.locator('app-replay').getByText('发布评价')).toBeVisible();
  await Promise.all([expectToast(phone, '评价成功'), press(phone, '提交评价')]);
  await expectRoute(phone, '/chat');
  expect(await soundsPlaying(phone)).toBe(0);
  await expect.poll(async () => (await walletOf(server, teacher)).usable).toBeGreaterThan(unpaid.usable);
});

test('a line stays with its word when the page grows, for the teacher and in the replay', async ({ user, server }) => {
  const tablet = await user(teacher, { ...RECORDING_TABLET, path: HELD_TASK, clock: true });
  await expectBoardPicture(tablet);
  await startRecording(tablet);
  await drawStroke(tablet, line(300, 200));
  const word = (await spotOfInk(tablet)).map((part): unknown => expect.closeTo(part, 2));
  await tablet.clock.runFor(120_000);
  for (let count = 0; count < 3; count++) await press(tablet, '放大');
  await expect.poll(() => widthOnSheet(tablet)).toBeCloseTo(1.3 * TABLET_SCREEN.sw, 0);
  await expect.poll(() => spotOfInk(tablet)).toEqual(word);
  await tablet.clock.runFor(120_000);
  // To the page this looks as if the device had slept.
  await tablet.clock.fastForward(600_000);
  await stopRecording(tablet);
  await press(tablet, '保存提交');
  await expectRoute(tablet, '/pad/tea');

  const phone = await user(pupil, { ...LYING_PHONE, path: `/#/replay?key=${TASKS.held.id}` });
  const { content, duration } = await replyTo(server, TASKS.held.id);
  expect(duration, 'without the sleep').toBeLessThan(600);
  const timeline = readTimeline(content);
  const growth = timeline.find(({ code }) => code === 'syncViewerZoom')!.timeSeconds;
  await expect(phone.getByRole('button', { name: '暂停' })).toBeVisible();
  for (const [tick, zoom] of [
    [growth + 40, 1.3],
    [growth - 80, 1],
  ]) {
    await lookAt(phone, tick);
    await expect.poll(() => widthOnSheet(phone)).toBeCloseTo(zoom * PHONE_SCREEN.sw, 0);
    await expect.poll(() => spotOfInk(phone)).toEqual(word);
  }
});

test('the tips show on the first three visits', async ({ user }) => {
  const page = await user(teacher, { device: 'tablet', path: HELD_TASK, storage: { velko_marking_pop: '2' } });
  await expect(page.getByRole('note')).toBeVisible();
  await page.reload();
  await expectBoardPicture(page);
  await expect(page.getByRole('note')).toHaveCount(0);
});

test('an address that names no question says so', async ({ user }) => {
  const page = await user(teacher, { path: null });
  for (const path of ['marking', 'replay']) {
    await page.goto(`/#/${path}`);
    await expect(page.locator(`app-${path}`)).toContainText('未找到符合条件的记录');
    await press(page, '返回');
    await expectRoute(page, '/phone/home');
  }
});

test('without the microphone no clock runs, and the page is left without a question', async ({ user }) => {
  const page = await user(teacher, { ...RECORDING_TABLET, permissions: [], path: HELD_TASK });
  await Promise.all([expectToast(page, '请设置摄像头及麦克风权限后重试'), press(page, '开讲')]);
  await expect(page.getByRole('timer')).toHaveCount(0);
  await press(page, '退出');
  await expectRoute(page, '/pad/tea');
});

test('a recording outlasts a chat message and a lost network, and an offer waits for its end', async ({
  user,
  server,
}) => {
  const page = await watched(user(teacher, { ...RECORDING_TABLET, path: null }));
  await expectOnline(server, teacher);
  await page.goto(HELD_TASK);
  await expectBoardPicture(page);
  await startRecording(page);
  await drawStroke(page, line(300, 200));

  const notice = JSON.stringify({ type: 'chat', questionId: TASKS.held.id });
  await server.ok(pupil.id, 'POST /system/oss/sendPtpMessage', { to: teacher.id, data: notice });
  await ask(server, secondPupil);
  await press(page, '退出');
  await answerAlert(page, UNSAVED, '取消');
  expect((await devices(page)).audio).toEqual(['live']);
  await drawStroke(page, line(300, 300));
  await stopRecording(page);
  await expect(topModal(page)).toHaveCount(0);

  await page.context().setOffline(true);
  await Promise.all([expectToast(page, '录音保存失败,请重试'), press(page, '保存提交')]);
  await page.context().setOffline(false);
  let saves = 0;
  page.on('request', (request) => request.url().endsWith('/questionsQueue/complete') && saves++);
  await page.getByRole('button', { name: '保存提交' }).dblclick();
  await expectRoute(page, '/pad/tea');
  expect(saves).toBe(1);
  await expect(topModal(page).getByRole('button', { name: '抢 答' })).toBeVisible();
  expect(readTimeline((await replyTo(server, TASKS.held.id)).content).map(({ code }) => code)).toEqual(['201', '201']);
});

test('a retake starts afresh, and neither the browser’s back nor a reload drops a take unasked', async ({
  user,
  server,
}) => {
  const page = await watched(user(teacher, { ...RECORDING_TABLET, path: null }));
  const openTask = () => page.evaluate((key) => workbench.links.go('marking', { key }), TASKS.held.id);
  const { imgUrl } = await questionOf(server, teacher, TASKS.held.id);
  await expectRoute(page, '/pad/tea');
  await openTask();
  await startRecording(page);
  const reloadRefused = page.waitForEvent('dialog').then((warning) => warning.dismiss());
  await page.evaluate(() => void setTimeout(() => location.reload()));
  await reloadRefused;
  await page.goBack();
  await answerAlert(page, UNSAVED, '取消');
  expect((await devices(page)).audio).toEqual(['live']);
  await page.goBack();
  await answerAlert(page, UNSAVED, '确认');
  await expectRoute(page, '/pad/tea');
  await expect.poll(async () => (await devices(page)).audio).toEqual(['ended']);
  await expect(page.locator('app-marking')).toHaveCount(0);

  await openTask();
  await startRecording(page);
  await page.getByLabel('相册').setInputFiles(await quarteredPicture(800, 600));
  await expect(page.getByRole('button', { name: '答1' })).toBeVisible();
  await press(page, '放大');
  await press(page, '背景白纸');
  await stopRecording(page);
  await press(page, '重讲');
  await answerAlert(page, { header: '提示', message: '重做将清除所有记录，确认吗？' }, '确认');

  await expectBoardPicture(page, imgUrl);
  expect((await boardPicture(page).boundingBox())!.width).toBeCloseTo(TABLET_SCREEN.sw, 0);
  expect(await inked(page, WHITE)).toBe(false);
  await expect(page.getByRole('button', { name: '答1' })).toHaveCount(0);
  await stopRecording(page);
  await press(page, '保存提交');
  await expectRoute(page, '/pad/tea');
  const reply = await replyTo(server, TASKS.held.id);
  expect([reply.imgUrl, readTimeline(reply.content)]).toEqual([undefined, [{ code: '206', timeSeconds: 2 }]]);
});

test('the seeded explanation plays with its voice, and "退出" insists on a rating until there is one', async ({
  user,
  server,
}) => {
  const page = await watched(user(pupil, { ...LYING_PHONE, path: null }), SEEDED_REPLAY);
  const voiceSeconds = () => page.evaluate(() => mediaLog.players.at(-1)?.currentTime ?? 0);
  await expect.poll(voiceSeconds).toBeGreaterThan(0);
  await expect.poll(() => inked(page, RED)).toBe(true);

  await dragKnobTo(page, 33);
  await expect.poll(() => heardFrom(page)).toBeGreaterThanOrEqual(17);
  await expectBoardPicture(page, (await replyTo(server, TASKS.answered.id)).imgUrl);
  await expect(page.getByRole('timer')).toHaveText('20秒');
  await press(page, '播放');
  await expectBoardPicture(page, (await questionOf(server, teacher, TASKS.answered.id)).imgUrl);
  await press(page, '暂停');
  expect(await soundsPlaying(page)).toBe(0);

  for (let attempt = 0; attempt < 2; attempt++) {
    await press(page, '退出');
    await press(page, '关闭');
  }
  await expectRoute(page, '/replay');

  const rating = { questionId: TASKS.answered.id, stars: 5, evaluateDesc: '{}' };
  await server.ok(pupil.id, 'POST /velko/questions/evaluate', rating);
  await press(page, '退出');
  await Promise.all([expectToast(page, '该问题已评价或已结算'), press(page, '提交评价')]);
  await expectRoute(page, '/phone/home');
});

test('whoever leaves before the replay has started hears nothing afterwards', async ({ user }) => {
  const page = await watched(user(teacher, { path: null, clock: true }), SEEDED_REPLAY);
  await expect(page.getByRole('slider')).toBeEnabled();
  await press(page, '退出');
  await expectRoute(page, '/phone/home');
  await page.clock.runFor(5000);
  expect(await soundsPlaying(page)).toBe(0);
});

test('a replay is silent under another page, and starts again once that has gone', async ({ user }) => {
  const page = await watched(user(pupil, { path: null, clock: true }), SEEDED_REPLAY);
  const swipeBackTo = async (x: number) => {
    await drawStroke(
      page,
      [5, 200, x].map((x) => ({ x, y: 400 })),
    );
    await page.clock.runFor(5000);
  };
  await expect.poll(() => soundsPlaying(page)).toBe(1);
  await page.evaluate(() => workbench.links.go('settings'));
  await expect(page.locator('app-replay')).toBeHidden();

  await swipeBackTo(10);
  await expect(page.locator('app-replay')).toBeHidden();
  expect(await soundsPlaying(page)).toBe(0);
  await page.goBack();
  await expect.poll(() => soundsPlaying(page)).toBe(1);
  await swipeBackTo(380);
  await expectRoute(page, '/replay');
});

test('upright on a small phone, a long question leaves the tools free', async ({ user, server }) => {
  const id = await postTask(server, pupil, teacher, '第二问怎么做？'.repeat(9));
  const upright: VisitOptions = { ...RECORDING_TABLET, device: 'phone', viewport: { width: 320, height: 568 } };
  const page = await user(teacher, { ...upright, path: `/#/marking?key=${id}` });
  await expect(page.getByRole('group', { name: '问题描述' })).toBeVisible();
  for (const name of ['拍照', '相册']) await page.getByLabel(name).click({ trial: true });
});

test('upright, every control of a recording can be reached', async ({ user }) => {
  const upright: VisitOptions = { ...RECORDING_TABLET, device: 'phone', path: HELD_TASK };
  const page = await user(teacher, upright);
  await expectBoardPicture(page);
  for (const name of ['答1', '答2', '答3', '答4']) {
    await page.getByLabel('相册').setInputFiles(await quarteredPicture(800, 600));
    await expect(page.getByRole('button', { name, pressed: true })).toBeVisible();
  }
  await startRecording(page);
  await stopRecording(page);
  for (const button of await page.locator('app-marking').getByRole('button').all()) {
    await expect(button).toBeInViewport({ ratio: 0.99 });
    await button.click({ trial: true });
  }
});
