import type { Page } from '@playwright/test';
import { expectOnline } from '../support/dispatch';
import { PEOPLE, expect, expectToast, test, topModal, type VisitOptions } from '../support/fixtures';
import { devices, expectPicture, expectSound, holdCamera, unplug, watchMedia } from '../support/media';
import { press } from '../support/screen';

const { pupil, teacher, blankTeacher: testUser } = PEOPLE;
const NO_DEVICE = '请设置摄像头及麦克风权限后重试';
const NO_WAY = '声音和画面连接不上，可先在白板上书写，或换个网络重试';

type Open = (person: { id: string }, options?: VisitOptions) => Promise<Page>;

async function openTestPage(user: Open, person: { id: string }, options: VisitOptions = {}): Promise<Page> {
  const page = await user(person, { permissions: ['camera', 'microphone'], ...options, path: null });
  await watchMedia(page);
  await page.goto('/#/agora');
  await page.getByRole('button', { name: 'JOIN' }).waitFor();
  return page;
}

const tile = (page: Page, id: string) => page.locator(`[id="${id}"]`);
const tiles = (page: Page) => page.locator('.pop-view, .local-view');

async function expectToSeeAndHear(page: Page, other: { id: string }): Promise<void> {
  await Promise.all([expectPicture(tile(page, other.id)), expectSound(page)]);
}

test('two people see and hear each other, swap the views, and leave no device on', async ({ user }) => {
  const [phone, tablet] = await Promise.all([
    openTestPage(user, pupil),
    openTestPage(user, teacher, { device: 'tablet' }),
  ]);
  await Promise.all([press(phone, 'JOIN'), press(tablet, 'JOIN')]);
  await Promise.all([expectToSeeAndHear(phone, teacher), expectToSeeAndHear(tablet, pupil)]);
  await expectPicture(tile(phone, 'local_view'));

  for (const [tapped, other] of [
    [teacher.id, 'local_view'],
    [teacher.id, 'local_view'],
    ['local_view', teacher.id],
  ]) {
    await tile(phone, tapped).tap();
    await expect(tile(phone, tapped)).toHaveClass('local-view');
    await expect(tile(phone, other)).toHaveClass('pop-view');
  }

  await press(phone, 'LEAVE');
  await expect(tiles(phone)).toHaveCount(0);
  expect(await devices(phone)).toEqual({ audio: ['ended'], video: ['ended'] });
  await expect(tile(tablet, pupil.id)).toHaveCount(0);

  await press(phone, 'JOIN');
  await Promise.all([expectToSeeAndHear(phone, teacher), expectToSeeAndHear(tablet, pupil)]);

  await tablet.getByRole('button', { name: '返回' }).click();
  await expect.poll(() => devices(tablet)).toEqual({ audio: ['ended'], video: ['ended'] });
  await expect(tile(phone, teacher.id)).toHaveCount(0);
});

test('joining rings the test user', async ({ user, server }) => {
  const [page, rung] = await Promise.all([openTestPage(user, pupil), user(testUser)]);
  await expectOnline(server, testUser);
  await press(page, 'JOIN');
  await expect(topModal(rung).getByText(pupil.name)).toBeVisible();
  await expect(topModal(rung).getByRole('button', { name: '接 听' })).toBeVisible();
});

test('who refuses the camera is told so, is still heard, and sees and hears the other', async ({ user }) => {
  const [shy, other] = await Promise.all([
    openTestPage(user, pupil, { permissions: ['microphone'] }),
    openTestPage(user, teacher),
  ]);
  await Promise.all([expectToast(shy, NO_DEVICE), press(shy, 'JOIN'), press(other, 'JOIN')]);
  await Promise.all([expectToSeeAndHear(shy, teacher), expectSound(other)]);
  await expect(tile(shy, 'local_view')).toHaveCount(0);
  await expect(tile(other, pupil.id)).toHaveCount(0);

  for (const look of ['local-view', 'pop-view']) {
    await tile(shy, teacher.id).tap();
    await expect(tile(shy, teacher.id)).toHaveClass(look);
  }
});

test('a late camera holds nobody up and is shown when it comes', async ({ user }) => {
  const [slow, other] = await Promise.all([openTestPage(user, pupil), openTestPage(user, teacher)]);
  const releaseCamera = await holdCamera(slow);
  await Promise.all([press(slow, 'JOIN'), press(other, 'JOIN')]);
  await Promise.all([expectToSeeAndHear(slow, teacher), expectSound(other), expectToast(slow, NO_DEVICE)]);

  await releaseCamera();
  await expectPicture(tile(other, pupil.id));
});

test('a camera that opens after leaving is closed at once', async ({ user }) => {
  const page = await openTestPage(user, pupil);
  const releaseCamera = await holdCamera(page);
  await press(page, 'JOIN');
  await expect.poll(() => devices(page)).toEqual({ audio: ['live'], video: [] });

  await press(page, 'LEAVE');
  await releaseCamera();
  await expect.poll(() => devices(page)).toEqual({ audio: ['ended'], video: ['ended'] });
  await expect(tiles(page)).toHaveCount(0);
});

test('a device that is pulled out is replaced, but not without end', async ({ user }) => {
  const [page, other] = await Promise.all([openTestPage(user, pupil, { clock: true }), openTestPage(user, teacher)]);
  await Promise.all([press(page, 'JOIN'), press(other, 'JOIN')]);
  await Promise.all([expectToSeeAndHear(other, pupil), expectPicture(tile(page, 'local_view'))]);
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 6000));
  await unplug(page, 'audio');
  await unplug(page, 'video');
  await expect.poll(() => devices(page)).toEqual({ audio: ['ended', 'live'], video: ['ended', 'live'] });
  await expectToSeeAndHear(other, pupil);
  await unplug(page, 'video');
  await page.clock.resume();
  await expectToast(page, NO_DEVICE);
  await expect(tile(other, pupil.id)).toHaveCount(0);
  expect(await devices(page)).toEqual({ audio: ['ended', 'live'], video: ['ended', 'ended'] });
});

test('where no way leads through, both read so after 15 s, and nobody who has left', async ({ user }) => {
  const pages = await Promise.all([pupil, teacher].map((one) => openTestPage(user, one, { clock: true, path: null })));
  const [one, other] = pages;
  for (const page of pages) {
    await page.evaluate(() => {
      window.RTCPeerConnection = class extends RTCPeerConnection {
        constructor() {
          // Without a relay that leaves no way at all.
          super({ iceTransportPolicy: 'relay' });
          mediaLog.connections.push(this);
        }
      };
    });
  }
  const join = async () => {
    await Promise.all(pages.map((page) => press(page, 'JOIN')));
    const hasMet = () =>
      mediaLog.connections.some(
        ({ signalingState, remoteDescription }) => signalingState === 'stable' && remoteDescription,
      );
    await Promise.all(pages.map((page) => expect.poll(() => page.evaluate(hasMet)).toBe(true)));
  };
  await join();
  await press(one, 'LEAVE');
  await Promise.all(pages.map((page) => page.clock.runFor(15_000)));
  await Promise.all(pages.map((page) => expect(page.getByText(NO_WAY)).toHaveCount(0)));
  await press(other, 'LEAVE');

  await join();
  await Promise.all(pages.flatMap((page) => [expectToast(page, NO_WAY), page.clock.runFor(15_000)]));
});

test('leaving during the wait before the join opens no device', async ({ user }) => {
  const page = await openTestPage(user, pupil, { clock: true });
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 60_000));
  const prepared = page.waitForEvent('websocket', (socket) => socket.url().includes('socket.io'));
  await page.getByText('JOIN').dispatchEvent('click');
  const closed = (await prepared).waitForEvent('close');
  await page.getByText('LEAVE').dispatchEvent('click');
  await page.clock.runFor(5000);
  await closed;
  await page.clock.resume();

  // Only this second join may have opened anything.
  await press(page, 'JOIN');
  await expectPicture(tile(page, 'local_view'));
  expect(await devices(page)).toEqual({ audio: ['live'], video: ['live'] });
});

test('a call comes back by itself after the server was restarted', async ({ user, server }) => {
  const [one, other] = await Promise.all([openTestPage(user, pupil), openTestPage(user, teacher)]);
  await Promise.all([press(one, 'JOIN'), press(other, 'JOIN')]);
  await expectPicture(tile(one, teacher.id));
  const before = await tile(one, teacher.id).elementHandle();

  await server.kill();
  await server.start();
  await before?.waitForElementState('hidden');
  await Promise.all([expectToSeeAndHear(one, teacher), expectToSeeAndHear(other, pupil)]);
});

test('a call ends when its login does', async ({ user, server }) => {
  const page = await openTestPage(user, pupil);
  await press(page, 'JOIN');
  await expect.poll(() => devices(page)).toEqual({ audio: ['live'], video: ['live'] });

  await server.ok(pupil.id, 'POST /logout');
  await expect.poll(() => devices(page)).toEqual({ audio: ['ended'], video: ['ended'] });
});
