import { TASKS } from '../../server/seeds/task-table';
import { LYING_PHONE, inkOf } from '../support/board';
import { PEOPLE, expect, test } from '../support/fixtures';
import { heardFrom, watchMedia } from '../support/media';
import { press } from '../support/screen';
import { dropRequests, holdRequests } from '../support/weak-line';

const VOICES = '**/velko-voices/**';

test('an explanation goes on without a voice that fails, and after a pause stands until that has arrived', async ({
  user,
}) => {
  const page = await user(PEOPLE.pupil, { ...LYING_PHONE, path: null, clock: true });
  await watchMedia(page);
  const tick = () => page.getByRole('slider').getAttribute('aria-valuenow');
  const fault = await dropRequests(page, VOICES);
  // However long the page takes to load, the explanation is only at its first strokes.
  await page.clock.pauseAt(Date.now() + 60_000);
  await page.goto(`/#/replay?key=${TASKS.answered.id}`);
  const passHalfSecond = async () => {
    await page.clock.runFor(500);
    return page.getByRole('timer').allTextContents();
  };
  await expect.poll(passHalfSecond).toEqual(['2秒']);
  await press(page, '暂停');
  await page.clock.resume();
  await expect.poll(async () => (await inkOf(page, [255, 0, 0])).pixels).toBeGreaterThan(0);
  await fault.mend();

  const delay = await holdRequests(page, VOICES);
  await press(page, '播放');
  await expect(page.getByRole('status')).toHaveText('加载中');
  const stop = await tick();
  await page.clock.runFor(10_000);
  expect(await tick()).toBe(stop);
  await delay.mend();
  await expect.poll(() => heardFrom(page)).toBeGreaterThan(1);
});
