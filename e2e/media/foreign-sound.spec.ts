import { readFile } from 'node:fs/promises';
import { PEOPLE, expect, test } from '../support/fixtures';
import { watchMedia } from '../support/media';

test('a voice that was recorded in Firefox plays on after a pause, also behind the clock', async ({ user }) => {
  const page = await user(PEOPLE.pupil, { path: null });
  await watchMedia(page);
  await page.route('**/voice.webm', async (route) =>
    route.fulfill({ contentType: 'audio/webm', body: await readFile('e2e/support/firefox-voice.webm') }),
  );
  await page.goto('/');
  const seconds = () => page.evaluate(() => mediaLog.players[0].currentTime);
  await page.evaluate(() => workbench.media.playMedia('/voice.webm'));
  await expect.poll(seconds).toBeGreaterThan(0);
  await page.evaluate(() => workbench.media.pauseMedia());
  // Over a slow line a voice has begun later than its clock.
  const pausedAt = await seconds();
  await page.evaluate(
    (ms) => {
      workbench.media.seekToMedia(ms);
      workbench.media.resumeMedia();
    },
    (pausedAt + 1) * 1000,
  );
  await expect.poll(() => page.evaluate(() => mediaLog.players[0].ended)).toBe(true);
});
