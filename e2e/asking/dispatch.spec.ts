/*
 * Tests how questions and calls reach people who are online, who gets them, and how an offer ends
 * on each side. Pages are opened first and awaited with expectOnline or a subscription, then a
 * question or call is started, and the offer is followed until it is taken, refused or withdrawn.
 * Ringing is measured by replacing the media functions in the page, and time by a clock the test
 * controls. The last group breaks the connection, the server or the login between those steps.
 * Toasts are awaited together with the action that causes them, as they may not stay long.
 */
import type { Page } from '@playwright/test';
import type { Data } from '@/records/api-response';
import type { QuestionInfo } from '@/records/question';
import { ask, call, expectOnline, openAndSubscribe, uploadQuestionPhoto } from '../support/dispatch';
import { PEOPLE, expect, expectAlert, expectRoute, expectToast, test, topModal } from '../support/fixtures';
import { exitRoom } from '../support/lesson';
import { buttonWith } from '../support/screen';
import { enterShell } from '../support/shell';
import { holdRequests } from '../support/weak-line';

const { pupil, secondPupil, teacher, secondTeacher, thirdTeacher } = PEOPLE;
const TOO_SLOW = '哎呀，手慢了,有人抢先一步啦!';

test.use({ serverEnv: { NUMBER_IDS: '1' } });

const offer = (page: Page) => page.locator('app-incoming');
/**
 * The ampersand after the id keeps A1 from matching A12. In these tests the one who accepts has
 * initiator 1, and the one who asked or called has 0.
 */
const room = (roomId: string, initiator: string) => new RegExp(`^/tutor\\?roomId=${roomId}&.*initiator=${initiator}`);

/**
 * Clears what is showing, so that an old toast can't satisfy the next expectation of the same
 * text.
 */
const dismissToasts = (page: Page) =>
  page
    .locator('ion-toast')
    .evaluateAll((toasts: HTMLIonToastElement[]) => Promise.all(toasts.map((toast) => toast.dismiss())));

/** Counts the sounds that play over and over, as `data-ringing` of the document. */
async function watchRing(page: Page): Promise<void> {
  // Has to run before the ringing starts, as sounds that are already playing are not in the set.
  await page.evaluate(() => {
    const playing = new Set<HTMLMediaElement>();
    const show = () => (document.documentElement.dataset['ringing'] = String(playing.size));
    // Nothing is really played: the call is only recorded, and its promise resolves at once.
    // Sounds that don't loop are not counted.
    HTMLMediaElement.prototype.play = async function () {
      if (this.loop) playing.add(this);
      show();
    };
    // Deleting a sound that was never added changes nothing, so pausing a single sound is harmless
    // to the count.
    HTMLMediaElement.prototype.pause = function () {
      playing.delete(this);
      show();
    };
  });
}

/**
 * The attribute is missing until play or pause has first been called, so "0" needs at least one
 * such call. Two looping sounds at once would give "2" and fail as well.
 */
const expectRinging = (page: Page, isRinging: boolean) =>
  expect(page.locator('html')).toHaveAttribute('data-ringing', isRinging ? '1' : '0');

test.describe('a question', () => {
  test('rings at three teachers; the first to take it meets the pupil, the others are told', async ({
    user,
    server,
  }) => {
    const [asker, winner, loser, onlooker] = await Promise.all([
      user(pupil),
      user(teacher, { device: 'tablet' }),
      user(secondTeacher),
      user(thirdTeacher),
    ]);
    await expectOnline(server, pupil, teacher, secondTeacher, thirdTeacher);
    await Promise.all([watchRing(winner), watchRing(onlooker)]);
    const id = await ask(server, pupil, { imgUrl: await uploadQuestionPhoto(server, pupil), batch: '1' });
    for (const page of [winner, loser, onlooker]) {
      await expect(offer(page)).toContainText(/小满.*初中\s+数学.*批量计时答疑.*忽略/);
      // The natural width is that of the loaded picture, so an image which failed to load would
      // not pass.
      await expect(page.getByRole('img', { name: '题目' })).toHaveJSProperty('naturalWidth', 888);
    }
    await expectRinging(winner, true);

    // Both tap; the second one's request is the slower.
    const line = await holdRequests(loser, '**/questions/grab');
    await buttonWith(loser, '抢 答').click();
    // The loser has tapped by now, but his request is still held when the winner taps.
    await line.met;
    // The loser's toast is awaited before his request is released, so it has to come from a push
    // and not from the answer to his tap.
    await Promise.all([
      expectToast(loser, TOO_SLOW),
      expectToast(onlooker, TOO_SLOW),
      buttonWith(winner, '抢 答').click(),
    ]);
    // Now his late request goes on to the server; it must not bring him into the room, as the
    // checks below show.
    await line.mend();

    await expectRoute(winner, room(`A${id}`, '1'));
    await expectRoute(asker, room(`A${id}`, '0'));
    await Promise.all([expectRinging(winner, false), expectRinging(onlooker, false)]);
    for (const page of [loser, onlooker]) {
      await expect(offer(page)).toHaveCount(0);
      await expectRoute(page, '/phone/home');
    }
    const { data } = await server.ok<Data<QuestionInfo>>(pupil.id, `GET /velko/questions/${id}`);
    expect(data).toMatchObject({ state: '1', answererName: teacher.name });
  });

  test('stops ringing on the teacher’s phone when he takes it on his tablet', async ({ user, server }) => {
    // Gives the phone its own login of the same teacher, so that the two devices are told apart.
    const storage = { velko_storage_user: JSON.stringify(await server.loginAgain(teacher.id)) };
    const tablet = await user(teacher, { device: 'tablet', path: null });
    const phone = await user(teacher, { storage, path: null });
    await Promise.all([tablet, phone].map((page) => openAndSubscribe(page)));
    const id = await ask(server, pupil);
    await expect(offer(phone)).toContainText(pupil.name);
    await Promise.all([expectToast(phone, '您已在另一台设备上接单'), buttonWith(tablet, '抢 答').click()]);
    await expect(offer(phone)).toHaveCount(0);
    await expectRoute(tablet, room(`A${id}`, '1'));
  });

  test('opens above what the teacher is doing, and takes only itself away when cancelled', async ({ user, server }) => {
    const page = await user(teacher, { device: 'tablet' });
    await expectOnline(server, teacher);
    // The void drops the result, so evaluate returns without waiting for whatever the dialog's
    // promise depends on.
    await page.evaluate(() => void workbench.links.modal('feedback'));
    await expect(topModal(page)).toContainText('问题反馈');

    const id = await ask(server, pupil);
    // A trial click checks that the button could be hit but doesn't press it. Were the feedback
    // dialog on top, it would fail.
    await buttonWith(page, '抢 答').click({ trial: true });
    await Promise.all([expectToast(page, '订单取消'), server.ok(pupil.id, 'POST /velko/questions/cancel', { id })]);
    await expect(offer(page)).toHaveCount(0);
    await expect(topModal(page)).toContainText('问题反馈');
  });

  test('counts down from 60 and is refused at the end; the pupil hears that nobody is left', async ({
    user,
    server,
  }) => {
    const [asker, page] = await Promise.all([user(pupil), user(teacher, { clock: true })]);
    await expectOnline(server, pupil, teacher);
    // Time stands still from here on, so the countdown moves only when the test lets it. The
    // moment lies ahead because the clock can't be paused in the past.
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 30_000));
    const id = await ask(server, pupil);
    // Drawing needs timers too, so time creeps until the screen is there.
    await expect(async () => {
      // One millisecond for each try, with a short timeout and no pause between tries, so the
      // countdown still stands at 60 when the screen appears.
      await page.clock.runFor(1);
      await expect(page.getByRole('timer', { includeHidden: true })).toHaveText('60', { timeout: 20 });
    }).toPass({ intervals: [0] });

    // After 59.5 seconds the last second is showing, and the other half second below brings the
    // end.
    await page.clock.runFor(59_500);
    await expect(page.getByRole('timer')).toHaveText('1');
    const refusal = page.waitForRequest('**/questions/reject');
    await page.clock.runFor(500);
    expect((await refusal).postDataJSON()).toEqual({ id });
    // Closing the offer needs running timers again.
    await page.clock.resume();
    await expect(offer(page)).toHaveCount(0);
    await expectAlert(asker, { header: '无人候单' });
  });

  test('passes a busy and a resting teacher by, and rings once the busy one has left the room', async ({
    user,
    server,
  }) => {
    const [busy, resting, free] = await Promise.all([user(teacher), user(secondTeacher), user(thirdTeacher)]);
    await expectOnline(server, teacher, secondTeacher, thirdTeacher);
    await server.ok(secondTeacher.id, 'POST /velko/user/updateState', { state: '3' });
    // The configuration names this teacher, and taking the question is what makes him busy.
    const first = await ask(server, pupil, { cfg: JSON.stringify({ online: teacher.id }) });
    await buttonWith(busy, '抢 答').click();
    await expectRoute(busy, room(`A${first}`, '1'));

    await ask(server, secondPupil);
    await expect(offer(free)).toContainText(secondPupil.name);
    // The question stays open after this refusal, which lets it pass on to the busy teacher later.
    await buttonWith(free, '忽略').click();
    await expect(offer(free)).toHaveCount(0);
    await expect(offer(busy)).toHaveCount(0);

    await exitRoom(busy);
    // The question was asked while he was in the room; leaving it is enough to bring him the
    // offer.
    await expect(offer(busy)).toContainText(secondPupil.name);
    await expect(offer(resting)).toHaveCount(0);
    await expect(offer(free)).toHaveCount(0);
  });
});

test.describe('a call', () => {
  test('brings both into its room, and a third caller disturbs neither', async ({ user, server }) => {
    const [caller, callee, third] = await Promise.all([
      user(pupil, { device: 'tablet' }),
      user(teacher),
      user(secondPupil),
    ]);
    await expectOnline(server, pupil, teacher, secondPupil);
    await watchRing(callee);
    await call(caller, teacher);
    await expect(caller.locator('app-call')).toContainText(/陈老师.*\d+\s*挂断/);
    await expect(offer(callee)).toContainText(pupil.name);

    // Both ends of a call that is still ringing count as busy, the one who rings as well as the
    // one who is rung.
    for (const person of [teacher, pupil]) {
      await Promise.all([expectToast(third, '对方正忙'), call(third, person)]);
      await expect(third.locator('app-call')).toHaveCount(0);
      // Both attempts give the same toast, so the first must be gone before the second is awaited.
      await dismissToasts(third);
    }
    await expectRinging(callee, true);

    await buttonWith(callee, '接 听').click();
    await expectRoute(callee, room('C1', '1'));
    await expectRoute(caller, room('C1', '0'));
    await expect(caller.locator('app-call')).toHaveCount(0);
    await expectRinging(callee, false);
  });

  test('ends however either side gives it up, and leaves both free for the next', async ({ user, server }) => {
    // Only the caller's clock is controlled, because the last ending is his own 30 seconds running
    // out.
    const [caller, callee] = await Promise.all([user(pupil, { clock: true }), user(teacher)]);
    await expectOnline(server, pupil, teacher);
    await watchRing(callee);
    const closeTop = (page: Page) => topModal(page).evaluate((modal: HTMLIonModalElement) => modal.dismiss());
    // Each row holds what ends the call, the page that is told, and the words it sees. The endings
    // are functions, so that none runs before its turn.
    const endings: [end: () => Promise<unknown>, told: Page, toast: string][] = [
      [() => buttonWith(callee, '忽略').click(), caller, '对方拒绝'],
      [() => buttonWith(caller, '挂断').click(), callee, '对方挂断'],
      [() => closeTop(callee), caller, '对方拒绝'],
      [() => closeTop(caller), callee, '对方挂断'],
      [() => caller.clock.runFor(30_000), callee, '对方挂断'],
    ];
    // The same two pages go through the whole list, so anything left over from one ending would
    // spoil the next call.
    for (const [end, told, toast] of endings) {
      await call(caller, teacher);
      await expect(buttonWith(callee, '接 听')).toBeVisible();
      await Promise.all([expectToast(told, toast), end()]);
      await expect(offer(callee)).toHaveCount(0);
      await expect(caller.locator('app-call')).toHaveCount(0);
      await expectRinging(callee, false);
      // The last two endings tell the callee the same words, so the toast of the one must not
      // stand in for the other.
      await dismissToasts(told);
    }
  });
});

test.describe('pushes', () => {
  test('arrive after a reload on a page without a guard', async ({ user, server }) => {
    const page = await user(teacher, { path: '/#/settings' });
    await expectOnline(server, teacher);
    await page.reload();
    // Asked straight after the reload, without waiting for the teacher to be online again.
    await ask(server, pupil);
    await expect(offer(page)).toContainText(pupil.name);
  });

  test('arrive again after a restart of the server, which the open offer survives', async ({ user, server }) => {
    const [asker, page] = await Promise.all([user(pupil), user(teacher)]);
    await expectOnline(server, pupil, teacher);
    const id = await ask(server, pupil);
    await expect(offer(page)).toContainText(pupil.name);

    await server.stop();
    await server.start();
    await expectOnline(server, pupil, teacher);
    // The offer was opened before the restart, and taking it must still work with the server that
    // came back.
    await buttonWith(page, '抢 答').click();
    await expectRoute(asker, room(`A${id}`, '0'));
  });

  test('are back soon after the line has died without a word', async ({ user, server }) => {
    const page = await user(teacher, { path: null, clock: true });
    let lines = 0;
    let deadLines = 0;
    // The route must be set before the page loads, as it catches only sockets opened afterwards.
    await page.routeWebSocket(new RegExp(`:${server.port + 2}/`), (route) => {
      const [broker, number] = [route.connectToServer(), ++lines];
      // Connections numbered up to deadLines lose their messages in both directions, yet stay
      // open, so neither side is told.
      route.onMessage((message) => number > deadLines && broker.send(message));
      broker.onMessage((message) => number > deadLines && route.send(message));
      // With a handler set, a close by the page is no longer passed on, so the server doesn't
      // learn of it either.
      route.onClose(() => undefined);
    });
    await page.goto('/');
    await expectOnline(server, teacher);

    // Silences the connections made so far. If there was one, number 1 is dead and number 2 gets
    // through.
    deadLines = lines;
    await ask(server, pupil);
    // Within these 18 seconds of page time the page has to notice the silence and connect anew.
    await page.clock.runFor(18_000);
    await expect(offer(page)).toContainText(pupil.name);
  });

  test('in the native shell come from its store, then from one listener for each login', async ({ user, server }) => {
    const page = await user(teacher, { path: null });
    const urge = (title: string) => ({ type: 'urge', title });
    // The stored message is JSON inside JSON, so it has to be parsed twice.
    const result = JSON.stringify([{ message: JSON.stringify(urge('stored')), time: 1 }]);
    const DravelonPlugin = { loadPushMessage: { result }, initPush: {}, removeAllListeners: {} };
    const shell = await enterShell(page, { DravelonPlugin });
    const expectLogins = (count: number) =>
      expect.poll(() => shell.calls('DravelonPlugin.initPush')).toHaveLength(count);
    await page.goto('/');
    await Promise.all([expectToast(page, 'stored'), expectLogins(1)]);
    // The handle keeps pointing at the array in the page, so what is heard later can be read
    // through it. The stored message came before and isn't in it.
    const heard = await page.evaluateHandle(() => {
      const heard: string[] = [];
      // The event name has to be spelt exactly like this to be heard.
      workbench.globalData.addEventListener('EVNET_URGE', ({ title }) => heard.push(title));
      return heard;
    });

    await page.evaluate(() => workbench.answerOf(workbench.users.refreshToken()));
    await expectLogins(2);
    await shell.push(urge('refreshed'));
    await page.evaluate(() => workbench.users.logoutProc());
    await shell.push(urge('logged out'));
    await page.evaluate((login) => workbench.users.loginedPro(login), await server.login(secondTeacher.id));
    await expectLogins(3);
    await shell.push(urge('next user'));
    // A listener left over from an earlier login would add a title twice, and one that outlived
    // the logout would add "logged out".
    await expect.poll(() => heard.jsonValue()).toEqual(['refreshed', 'next user']);
  });

  test('end with the login, and the next user of the device gets the question that the last one refused', async ({
    user,
    server,
  }) => {
    const page = await user(teacher);
    await expectOnline(server, teacher);
    await ask(server, pupil);
    await buttonWith(page, '忽略').click();
    await expect(offer(page)).toHaveCount(0);

    const next = await server.login(secondTeacher.id);
    // Logout and login follow each other in the same document, with no reload to clear what the
    // first user left behind.
    await page.evaluate((login) => {
      workbench.users.logoutProc();
      workbench.users.loginedPro(login);
    }, next);
    await expect(offer(page)).toContainText(pupil.name);
    const ids = [teacher.id, secondTeacher.id].join();
    // An array must match in length too, so the first teacher still being online would fail this.
    // It is polled because his going offline may take a moment.
    await expect
      .poll(() => server.ok(pupil.id, 'POST /velko/user/whoOnline', { ids }))
      .toMatchObject({ data: [{ id: secondTeacher.id }] });
  });
});
