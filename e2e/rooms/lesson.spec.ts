/*
 * Plays live lessons between browser pages that share a local server, and checks an action by its
 * effect on the other side: picture, sound, strokes, clock, alerts. A test mostly gets its pair
 * from meet or ring, she being the pupil and he the teacher, acts on one page and then ends the
 * lesson by exit, rating, hang-up or the back button. What a lesson leaves behind is read from the
 * server through questionOf and walletOf, while state inside a page comes from its workbench and
 * mediaLog globals. Effects that cross the network are polled for, and a toast is awaited together
 * with the action that raises it.
 */
import type { Page } from '@playwright/test';
import { spendAll, walletOf } from '../support/asking';
import { LYING_PHONE, drawStroke, inkOf } from '../support/board';
import {
  ask,
  call,
  expectOnline,
  openAndSubscribe,
  questionOf,
  uploadQuestionPhoto,
  type Person,
} from '../support/dispatch';
import { PEOPLE, answerAlert, expect, expectAlert, expectRoute, expectToast, test } from '../support/fixtures';
import {
  TABLET,
  attend,
  exitRoom,
  meet,
  openWithCamera,
  ring,
  roomOf,
  startClocks,
  takenQuestion,
  time,
} from '../support/lesson';
import type { LocalServer } from '../support/local-server';
import { devices, expectPicture, expectSound } from '../support/media';
import { quarteredPicture } from '../support/sample-files';
import { button, uploadProgress } from '../support/screen';
import { enterShell } from '../support/shell';
import { holdRequests } from '../support/weak-line';

const { pupil, secondPupil, teacher, secondTeacher } = PEOPLE;
/**
 * Anchored at both ends, so /phone/home, /pad/tea and /pad/stu match, while a longer path or one
 * with a query doesn't.
 */
const HOME = /^\/(phone\/home|pad\/(tea|stu))$/;
/**
 * A stroke drawn without picking a colour counts as RED, one drawn after 蓝色 as BLUE, and WHITE
 * finds the paper background. So colour alone tells whose mark is being looked for.
 */
const RED: [number, number, number] = [255, 0, 0];
const BLUE: [number, number, number] = [0, 0, 255];
const WHITE: [number, number, number] = [255, 255, 255];
const UNSUPPORTED = '当前设备不支持此操作';

const panel = (page: Page) => page.getByRole('dialog', { name: '评价打分' });
/**
 * An attribute selector takes an id that starts with a digit, which the # form would reject.
 */
const tile = (page: Page, { id }: Person) => page.locator(`[id="${id}"]`);
/**
 * Gives undefined as long as no audio track is logged, so a poll for false can't pass before there
 * is a microphone to mute.
 */
const isSending = (page: Page) => page.evaluate(() => mediaLog.tracks.find(({ kind }) => kind === 'audio')?.enabled);
const sharedPicture = (page: Page) => page.getByAltText('白板上的图片');
/**
 * Returns the matchers of a poll, not a number: a call checks nothing until a matcher such as
 * toBe(0) is added and awaited.
 */
const pixelsOf = (page: Page, color: typeof RED) => expect.poll(async () => (await inkOf(page, color)).pixels);
const tutor = (query: Record<string, string>) => `/#/tutor?${new URLSearchParams(query)}`;
/**
 * A level line through x 300, 400 and 500, so that two strokes in one test differ by their y
 * alone.
 */
const strokeAt = (page: Page, y: number) =>
  drawStroke(
    page,
    [300, 400, 500].map((x) => ({ x, y })),
  );

/**
 * Picks out requests to an origin other than the server's. In the picture test this keeps the file
 * itself waiting while the page's calls to the server go on.
 */
const holdFiles = (page: Page, server: LocalServer) => holdRequests(page, ({ origin }) => origin !== server.url);

async function expectHome(page: Page): Promise<void> {
  await expectRoute(page, HOME);
  await expect(roomOf(page)).toHaveCount(0);
  // Camera and microphone must both be released. This is read once and not polled, so it has to
  // hold as soon as the room has gone from the page.
  expect(Object.values(await devices(page)).flat()).not.toContain('live');
}

test('a lesson: they see and hear each other, she rates it, and he is paid', async ({ user, server }) => {
  // Both balances are taken before the question is asked, because the checks at the end compare
  // against them.
  const [hers, his] = await Promise.all([walletOf(server, pupil), walletOf(server, teacher)]);
  const imgUrl = await uploadQuestionPhoto(server, pupil);
  // The stored value goes to her page alone, and the note is expected there and not on his.
  const { she, he, id } = await meet(user, server, { imgUrl }, pupil, { storage: { velko_tutor_pop: '2' } });
  await expect(she.getByRole('note')).toBeVisible();
  await expect(he.getByRole('note')).toHaveCount(0);
  await expect(roomOf(she)).toContainText('单题');
  await Promise.all([
    expectPicture(tile(she, teacher)),
    expectPicture(tile(he, pupil)),
    expectSound(she),
    expectSound(he),
  ]);
  await startClocks(he, she);

  // The question came with a photo, yet the board doesn't show it until he presses 显示文档, which
  // then works for both.
  await expect(sharedPicture(she)).toBeHidden();
  await button(he, '显示文档').click();
  await Promise.all([she, he].map((page) => expect(sharedPicture(page)).toBeVisible()));

  await exitRoom(she);
  // The switch leaves two buttons pressed, and the stored rating below is 2. The lessons that are
  // rated without touching the panel end with 5.
  await panel(she).getByRole('switch').click();
  await expect(panel(she).getByRole('button', { pressed: true })).toHaveCount(2);
  // The toast is watched for while the click is made, so that it can't come and go unseen.
  await Promise.all([expectToast(he, '对方离开'), button(she, '提交评价').click()]);
  await Promise.all([expectHome(she), expectHome(he)]);
  await expect(he.locator('ion-alert')).toHaveCount(0);
  // The wallets are read only once, so they have to wait until the question has reached its rated
  // state.
  await expect.poll(() => questionOf(server, pupil, id)).toMatchObject({ state: '4', answererStars: 2 });
  // She pays exactly 2, and nothing more may stay frozen than before the lesson. For him only a
  // gain is asked, not its size.
  expect(await walletOf(server, pupil)).toMatchObject({ usable: hers.usable - 2, frozen: hers.frozen });
  expect((await walletOf(server, teacher)).usable).toBeGreaterThan(his.usable);

  // A new question must reach him again, which shows that the finished lesson no longer keeps him
  // busy.
  await ask(server, secondPupil);
  await expect(he.locator('app-incoming')).toContainText(secondPupil.name);
});

test('board, pictures and sound controls act on the other side', async ({ user, server }) => {
  const { she, he } = await meet(user, server);
  const microphone = she.getByRole('switch', { name: '麦克风' });
  await microphone.click();
  // Muting must leave her camera running, so he is still expected to see her.
  await expectPicture(tile(he, pupil));
  await expect.poll(() => isSending(she)).toBe(false);
  await microphone.click();
  await expectSound(he);
  await he.getByRole('switch', { name: '扬声器' }).click();
  // Players without a stream don't count. With no player at all this would be true as well, which
  // is why his sound is confirmed before the speaker is switched off.
  const isSilent = () => he.evaluate(() => mediaLog.players.every((player) => !player.srcObject || player.muted));
  await expect.poll(isSilent).toBe(true);

  // His stroke is red and comes first, hers is blue and comes second. The step back below depends
  // on this order.
  await strokeAt(he, 300);
  await button(she, '画笔').click();
  await button(she, '蓝色').click();
  await strokeAt(she, 250);
  await Promise.all([pixelsOf(she, RED).toBeGreaterThan(0), pixelsOf(he, BLUE).toBeGreaterThan(0)]);
  for (const name of ['屏幕共享', '切换摄像头']) {
    await Promise.all([expectToast(she, UNSUPPORTED), button(she, name).click()]);
    // Both buttons raise the same text. Were the first toast left standing, it would satisfy the
    // check for the second button.
    await she.locator('ion-toast').evaluate((toast: HTMLIonToastElement) => toast.dismiss());
  }
  // He steps back and it is her blue stroke that disappears, on her own page too: the step takes
  // the latest mark on the shared board, whoever drew it.
  await button(he, '更多工具').click();
  await button(he, '后退').click();
  await pixelsOf(she, BLUE).toBe(0);
  await pixelsOf(she, RED).toBeGreaterThan(0);

  await button(he, '清除').click();
  await button(he, '删除').click();
  // The double click opens the text field at this place, and the later drag has to pass around it.
  await he.mouse.dblclick(90, 300);
  const text = he.getByPlaceholder('文字输入...');
  await text.fill('中位线');
  const screen = he.viewportSize()!;
  // What an open keyboard can leave.
  await he.setViewportSize({ ...screen, height: 300 });
  // A trial click waits until the control could be clicked but doesn't click it, so reach is
  // tested at 300 pixels of height without changing the microphone.
  for (const control of [text, he.getByRole('switch', { name: '麦克风' })]) await control.click({ trial: true });
  await he.setViewportSize(screen);
  // Nothing red is on her board yet: the earlier stroke is deleted, and typed text isn't shared
  // until 添加文字 is pressed.
  await pixelsOf(she, RED).toBe(0);
  await button(he, '添加文字').click();
  await pixelsOf(she, RED).toBeGreaterThan(0);
  // The drag spans x 80 to 600 and y 200 to 400, which takes in the text placed at (90, 300). Then
  // 删除 removes it, and no red may remain on her side.
  await drawStroke(he, [
    { x: 80, y: 200 },
    { x: 600, y: 400 },
  ]);
  await button(he, '删除').click();
  await pixelsOf(she, RED).toBe(0);

  await button(he, '更多工具').click();
  await button(he, '背景白纸').click();
  await pixelsOf(she, WHITE).toBeGreaterThan(0);
  // She presses the same button that he used and the paper leaves his board, so the background is
  // one shared setting that either side can toggle.
  await button(she, '更多工具').click();
  await button(she, '背景白纸').click();
  await pixelsOf(he, WHITE).toBe(0);

  const chooser = roomOf(she).getByLabel('图片', { exact: true });
  await chooser.setInputFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') });
  await answerAlert(she, { message: '请选择正确格式的图片上传,如JPEG,PNG等' }, '确认');
  // Both holds are set before a file is chosen. Hers stops the upload, his stops the download, and
  // mending them one after the other makes each waiting message visible in turn.
  const [upload, download] = await Promise.all([she, he].map((page) => holdFiles(page, server)));
  await chooser.setInputFiles(await quarteredPicture(600, 800));
  await expect(uploadProgress(she)).toBeVisible();
  await upload.mend();
  await expect(he.getByText('文档同步中...')).toBeVisible();
  await download.mend();
  await expect(sharedPicture(he)).toBeVisible();

  const widthOnHers = async () => (await sharedPicture(she).boundingBox())!.width;
  await expect(sharedPicture(she)).toBeVisible();
  const width = await widthOnHers();
  await button(he, '放大').click();
  // He zooms and her picture grows. A width of 500 has to become 550, and with 0 digits the check
  // allows less than half a pixel either way.
  await expect.poll(widthOnHers).toBeCloseTo(width * 1.1, 0);
  await button(he, '解锁滚动').click();
  await he.mouse.move(500, 400);
  await he.mouse.wheel(0, 300);
  // He turns the wheel by 300, but only more than 100 is asked of her board, since the two screens
  // differ in size.
  await expect.poll(() => she.locator('app-board').evaluate((board) => board.scrollTop)).toBeGreaterThan(100);
  await button(he, '旋转').click();
  await expect(sharedPicture(she)).toHaveAttribute('style', /rotate\(90deg\)/);
  await button(she, '隐藏文档').click();
  await expect(sharedPicture(he)).toBeHidden();
});

test('whoever has refused the microphone is heard after one tap on its switch', async ({ user, server }) => {
  const his = { ...TABLET, permissions: ['microphone'] };
  const { she, he } = await ring(user, server, {}, pupil, { permissions: [] }, his);
  // He has the microphone but no camera, which is enough to raise the message, though he still
  // gets into the room.
  await Promise.all([expectToast(he, '请设置摄像头及麦克风权限后重试'), button(he, '抢 答').click()]);
  const [hers, hisOwn] = [she, he].map((page) => page.getByRole('switch', { name: '麦克风' }));
  await expect(hers).not.toBeChecked();
  // The permissions change while both are inside, so her single tap has to request the devices
  // again, without a reload.
  await Promise.all([she, he].map((page) => page.context().grantPermissions(['microphone', 'camera'])));
  await hers.click();
  await Promise.all([expect(hers).toBeChecked(), expectSound(he), expectPicture(tile(he, pupil))]);

  // He has refused the camera alone, and isn't asked again.
  for (const isOn of [false, true]) {
    // The first tap must switch off, since his microphone was allowed from the start and is
    // already on.
    await hisOwn.click();
    await expect(hisOwn).toBeChecked({ checked: isOn });
  }
  await expectSound(she);
  // The camera is allowed by now, but the empty list shows that his taps on the microphone didn't
  // open it.
  expect(await devices(he)).toEqual({ audio: ['live'], video: [] });
});

test('by the minute: he pauses, she reloads meanwhile, and he leaves first', async ({ user, server }) => {
  const { frozen } = await walletOf(server, pupil);
  const { she, he, id } = await meet(user, server, { batch: '1' });
  await expect(roomOf(he)).toContainText('多题');
  await startClocks(he, she);
  // While the clock runs, one more unit is frozen. At the end the frozen amount must be back at
  // its first value.
  await expect.poll(() => walletOf(server, pupil)).toMatchObject({ frozen: frozen + 1 });
  await strokeAt(he, 300);

  await time(he).click();
  await expect(time(she)).toHaveText('暂停');
  // She reloads during the pause, so her page has to get the drawing back without any new stroke
  // from him.
  await she.reload();
  await pixelsOf(she, RED).toBeGreaterThan(0);
  // It is her page that calls updateTiming when he resumes. The wait starts before his tap, so a
  // quick answer isn't missed.
  await Promise.all([she.waitForResponse('**/updateTiming'), time(he).click()]);
  await expect(time(she)).toHaveText(/\d秒$/);

  await exitRoom(he);
  await expectHome(he);
  await expect(she.locator('ion-alert')).toHaveCount(0);
  await button(she, '提交评价').click();
  await expectHome(she);
  // She submits without touching the panel, and the rating is stored as 5.
  await expect.poll(() => questionOf(server, pupil, id)).toMatchObject({ state: '4', answererStars: 5 });
  expect(await walletOf(server, pupil)).toMatchObject({ frozen });
});

test('his tablet reloads: its clock goes on at once, and his phone beside it rings only after the lesson', async ({
  user,
  server,
}) => {
  const { she, he } = await meet(user, server, { batch: '1' });
  // A second device of the same teacher, opened without a page so that it can subscribe first.
  const phone = await user(teacher, { path: null });
  await openAndSubscribe(phone);
  await startClocks(he, she);
  const room = he.url();
  // A reload that takes as long as the question needs to come in.
  await he.goto('/assets/img/logo.svg');
  // Asked while his tablet shows a bare image and the lesson isn't loaded there, the moment at
  // which his phone could wrongly take him for free.
  await ask(server, secondPupil);
  await he.goto(room);
  // Bare seconds only: neither the 审题 countdown nor a minute may show after the return.
  await expect(time(he)).toHaveText(/^\d+秒$/);
  await time(he).click();
  await Promise.all([she, he].map((page) => expect(time(page)).toHaveText('暂停')));
  // Checked after the pause has reached both pages, which has given a wrong ring time to appear.
  await expect(button(phone, '抢 答')).toHaveCount(0);
  await exitRoom(he);
  await expect(button(phone, '抢 答')).toBeVisible();
});

test('when her money runs out she is told, and rates', async ({ user, server }) => {
  const { she, he } = await meet(user, server, { batch: '1' }, secondPupil);
  // The wallet is emptied after the room is entered but before the clocks start, so the shortage
  // arises inside the lesson.
  await spendAll(server, secondPupil);
  await startClocks(he, she);
  await expectAlert(she, { message: '余额不足' });
  // Looked up by its text because the alert above the panel takes away the dialog role that the
  // panel helper needs.
  await expect(she.getByText('评价打分')).toBeVisible();
  await answerAlert(she, { message: '余额不足' }, '确认');
  await button(she, '提交评价').click();
  await Promise.all([expectHome(she), expectHome(he)]);
  expect((await walletOf(server, secondPupil)).usable).toBeGreaterThanOrEqual(0);
});

test('"back" leaves without a word, and "重进" in the chat leads back to the board', async ({ user, server }) => {
  const { she, he, id } = await meet(user, server);
  await strokeAt(he, 300);
  await she.goBack();
  await expectHome(she);
  await she.evaluate((questionId) => workbench.links.go('chat', { questionId }), id);
  await she.getByRole('button', { name: '重进' }).click();
  // Nobody has drawn since she came back, so the red has to come from the stored board.
  await pixelsOf(she, RED).toBeGreaterThan(0);
  await expectPicture(tile(he, pupil));
});

test('whoever mutes herself stays unheard through a reload, until she comes anew', async ({ user, server }) => {
  const { she, he, id } = await meet(user, server);
  const microphone = she.getByRole('switch', { name: '麦克风' });
  await microphone.click();
  await she.reload();
  await expect(microphone).not.toBeChecked();
  // Seeing her proves that the connection is up again. Only then does the silent track mean that
  // she is muted, not that she is still joining.
  await expectPicture(tile(he, pupil));
  await expect.poll(() => isSending(she)).toBe(false);

  await she.goBack();
  await expectHome(she);
  await she.evaluate((questionId) => workbench.links.go('chat', { questionId }), id);
  await she.getByRole('button', { name: '重进' }).click();
  // Leaving and coming back through the chat starts with the microphone on, unlike the reload
  // above.
  await expect(microphone).toBeChecked();
  await expectSound(he);
});

test('a direct call has a clock and no rating, and one’s exit takes both out, also over a silent line', async ({
  user,
  server,
  newLine,
}) => {
  const line = await newLine();
  const [caller, callee] = await Promise.all([
    openWithCamera(user, pupil, LYING_PHONE),
    openWithCamera(user, teacher, { ...TABLET, baseURL: line.url }),
  ]);
  const before = await walletOf(server, pupil);
  // Both have to be online before the call, or it would find nobody to ring.
  await expectOnline(server, pupil, teacher);
  await call(caller, teacher);
  await button(callee, '接 听').click();
  await expect(time(caller)).toHaveText(/审题\(\d+\)/);
  await startClocks(caller, callee);
  // The silent line is the callee's, so news of his exit can't pass until comeBack. Both pages
  // must still end up at home.
  line.fallSilent();
  await exitRoom(callee);
  line.comeBack();
  await Promise.all([expectHome(caller), expectHome(callee)]);
  expect(await walletOf(server, pupil)).toEqual(before);
});

test('a hang-up that crosses the acceptance ends the callee’s room', async ({ user, server }) => {
  const callee = await openWithCamera(user, teacher);
  await expectOnline(server, teacher);
  // Plays the caller through server calls, without a second page, so the hang-up can be sent
  // exactly when the callee has accepted and stands in /tutor.
  const signal = (code: string) => {
    const data = JSON.stringify({ type: 'call', code, userId: pupil.id });
    return server.ok(pupil.id, 'POST /system/oss/sendPtpMessage', { to: teacher.id, data });
  };
  await signal('call');
  await button(callee, '接 听').click();
  await expectRoute(callee, '/tutor');
  await Promise.all([expectToast(callee, '对方挂断'), signal('hangup')]);
  await expectHome(callee);
});

test('a lesson outlasts a cut line and a third caller, and a stranger gets nothing of it', async ({ user, server }) => {
  const { she, he, id } = await meet(user, server);
  await startClocks(he, she);
  const stranger = await openWithCamera(user, secondTeacher, { path: null });
  const address = tutor({ roomId: `A${id}`, initiator: '0', userId: pupil.id });
  // Waiting for the token answer makes sure the stranger's attempt to enter has been dealt with
  // before anything is concluded from an empty board.
  await Promise.all([stranger.waitForResponse('**/getRtcToken'), stranger.goto(address)]);
  await Promise.all([expectToast(stranger, '对方正忙'), call(stranger, pupil)]);

  await server.stop();
  await strokeAt(he, 300);
  await server.start();
  // A failed try runs the whole block again, so the strokes are drawn anew until the reopened
  // connections carry them.
  await expect(async () => {
    await strokeAt(she, 250);
    await strokeAt(he, 400);
    expect((await inkOf(she, RED)).y).toBeLessThan(245);
  }).toPass();
  await expectPicture(tile(she, teacher));
  await expect(time(she)).toHaveText(/秒$/);
  // Read last, when strokes and picture have flowed between the two in the lesson, so that the
  // zeros mean something.
  expect([(await inkOf(stranger, RED)).pixels, await stranger.locator('video').count()]).toEqual([0, 0]);
});

test('upright all controls are in reach; another query is another entry, and "back" leaves nothing on', async ({
  user,
  server,
}) => {
  const [first, second] = [
    await takenQuestion(server, pupil, teacher),
    await takenQuestion(server, pupil, secondTeacher),
  ];
  // Who has been in a room is called there no more.
  for (const { roomId } of [first, second]) (await attend(server, roomId, pupil))();
  const page = await openWithCamera(user, pupil, { path: null });
  // Holds the sockets that are open now. The listener is set before the first page load, or early
  // sockets would be missed.
  const sockets = new Set<unknown>();
  page.on('websocket', (socket) => {
    // The on call returns the socket itself, so one expression both adds it and arranges its
    // removal.
    if (socket.url().includes('socket.io')) sockets.add(socket.on('close', () => sockets.delete(socket)));
  });
  await page.goto('/#/settings');
  await page.getByText('用户协议').waitFor();
  await page.evaluate((query) => workbench.links.go('tutor', query), first);
  await expect.poll(() => devices(page)).toEqual({ audio: ['live'], video: ['live'] });
  for (const control of await roomOf(page).locator('button, input').all()) await control.click({ trial: true });
  await drawStroke(
    page,
    [20, 200, 380].map((x) => ({ x, y: 600 })),
  );

  await page.evaluate((query) => workbench.links.go('tutor', query), second);
  // The log keeps old tracks: the first entry's have ended and the second entry's are live.
  await expect.poll(() => devices(page)).toEqual({ audio: ['ended', 'live'], video: ['ended', 'live'] });
  // No ink from the first room, a single video element and two open sockets. A socket left over
  // from the first entry would raise the count.
  expect([(await inkOf(page, RED)).pixels, await page.locator('video').count(), sockets.size]).toEqual([0, 1, 2]);
  await page.setViewportSize({ width: 844, height: 390 });
  await expect(page.locator('.lower-canvas')).toHaveCSS('width', '844px');

  // One step back from the second room reaches /settings, so the first room isn't left in the
  // history.
  await page.goBack();
  await expectRoute(page, '/settings');
  await expect.poll(() => devices(page)).toEqual({ audio: ['ended', 'ended'], video: ['ended', 'ended'] });
  await expect.poll(() => sockets.size).toBe(0);
});

test('in the shell, an occupied device ends the room, and its alert stays to be read', async ({ user, server }) => {
  const query = await takenQuestion(server, pupil, teacher);
  const page = await openWithCamera(user, teacher, { path: null });
  const shell = await enterShell(page, {
    VoipPlugin: { requestPermissions: { code: 200 }, call: { code: 0 }, hangup: {} },
  });
  // An init script runs before the page's own code, so the value is in place when the app starts.
  await page.addInitScript(() => localStorage.setItem('requestPermissionsTips', 'yes'));
  await page.goto('/#/settings');
  await page.getByText('用户协议').waitFor();
  await page.evaluate((query) => workbench.links.go('tutor', query), { ...query, initiator: '1' });
  await expectAlert(page, { message: '设备被占用' });
  // The room is gone while the alert is still open, and only afterwards is the alert answered.
  await expectHome(page);
  await answerAlert(page, { message: '设备被占用' }, '确认');
  // An array must match in length too, so hangup has to be called exactly once, for this room.
  expect(await shell.calls('VoipPlugin.hangup')).toMatchObject([{ options: { roomId: query.roomId } }]);
  await page.goBack();
  await expectRoute(page, /^\/(settings|phone\/home)/);
});
