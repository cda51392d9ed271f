import type { Page } from '@playwright/test';
import { TASKS } from '../../server/seeds/task-table';
import { LYING_PHONE, inkOf } from '../support/board';
import { ask, expectOnline } from '../support/dispatch';
import { PEOPLE, expect, test } from '../support/fixtures';
import { watchMedia } from '../support/media';
import { button, buttonWith, press } from '../support/screen';

const { pupil, teacher } = PEOPLE;

const soundsPlaying = (page: Page) => page.evaluate(() => mediaLog.players.filter(({ paused }) => !paused).length);

/** Opens the app in a browser with Safari's rule: a player sounds only from a tap, until it was played or loaded in one. */
async function openWithRule(opening: Promise<Page>, path = '/'): Promise<Page> {
  const page = await opening;
  await watchMedia(page);
  await page.addInitScript(() => {
    const { play, load } = HTMLMediaElement.prototype;
    const released = new WeakSet<HTMLMediaElement>();
    let isTap = false;
    for (const capture of [true, false]) window.addEventListener('click', () => (isTap = capture), { capture });
    HTMLMediaElement.prototype.load = function () {
      if (isTap) released.add(this);
      load.call(this);
    };
    HTMLMediaElement.prototype.play = async function () {
      if (isTap) released.add(this);
      if (!released.has(this)) throw new DOMException('', 'NotAllowedError');
      return play.call(this);
    };
  });
  await page.goto(path);
  return page;
}

test('an explanation waits at its start, and "播放" begins voice and strokes', async ({ user }) => {
  const opening = user(pupil, { ...LYING_PHONE, path: null, clock: true });
  const page = await openWithRule(opening, `/#/replay?key=${TASKS.answered.id}`);
  const hasInk = async () => (await inkOf(page, [255, 0, 0])).pixels > 0;
  await expect(button(page, '播放')).toBeEnabled();
  await page.clock.runFor(20_000);
  expect([await page.getByRole('slider').getAttribute('aria-valuenow'), await hasInk()]).toEqual(['0', false]);
  await press(page, '播放');
  await expect.poll(() => soundsPlaying(page)).toBe(1);
  await expect.poll(hasInk).toBe(true);
});

test('an offer rings once the teacher has tapped anywhere, which he doesn’t hear', async ({ user, server }) => {
  const page = await openWithRule(user(teacher, { path: null }));
  await expectOnline(server, teacher);
  await page.getByRole('tab', { name: '我的' }).click();
  expect(await soundsPlaying(page)).toBe(0);
  await ask(server, pupil);
  await expect.poll(() => soundsPlaying(page)).toBe(1);
  await buttonWith(page, '忽略').click();
  await expect.poll(() => soundsPlaying(page)).toBe(0);
});

test('a ringtone that failed to arrive is fetched anew for the next ring', async ({ user }) => {
  const page = await openWithRule(user(teacher, { path: null }));
  const ring = () => page.evaluate(() => workbench.native.startRingtone());
  await page.getByRole('tab', { name: '我的' }).click();
  await page.route('**/ling.mp3', (route) => route.abort());
  await ring();
  await expect.poll(() => page.evaluate(() => mediaLog.players[0].error?.code)).toBeDefined();
  await page.evaluate(() => workbench.native.closeRingtone());
  await page.unroute('**/ling.mp3');
  await ring();
  await expect.poll(() => page.evaluate(() => mediaLog.players[0].currentTime)).toBeGreaterThan(0);
});
