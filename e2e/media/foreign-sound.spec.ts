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
  const state = () =>
    page.evaluate(() => {
      const { currentTime, duration, ended } = mediaLog.players[0];
      return { hasBegun: currentTime > 0, knowsLength: Number.isFinite(duration), ended };
    });
  await page.evaluate(() => workbench.media.playMedia('/voice.webm'));
  // The browser learns its length once it has read all of it.
  for (const moment of [{ hasBegun: true }, { knowsLength: true }]) {
    await expect.poll(state).toMatchObject(moment);
    await page.evaluate(() => {
      workbench.media.pauseMedia();
      // Over a slow line a voice has begun later than its clock.
      workbench.media.seekToMedia((mediaLog.players[0].currentTime + 1) * 1000);
      workbench.media.resumeMedia();
    });
  }
  await expect.poll(state).toMatchObject({ ended: true });
});
