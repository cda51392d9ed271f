import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { PEOPLE, expect, test } from '../support/fixtures';
import { heardFrom, watchMedia } from '../support/media';

/** Opens the app, with a voice that was recorded in Firefox at `/voice.webm`. */
async function openWithVoice(opening: Promise<Page>): Promise<Page> {
  const page = await opening;
  await watchMedia(page);
  await page.route('**/voice.webm', async (route) =>
    route.fulfill({ contentType: 'audio/webm', body: await readFile('e2e/support/firefox-voice.webm') }),
  );
  await page.goto('/');
  return page;
}

test('a voice that was recorded in Firefox plays on after a pause, also behind the clock', async ({ user }) => {
  const page = await openWithVoice(user(PEOPLE.pupil, { path: null }));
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

test('a voice that is recorded in Firefox is heard from wherever it is told to start', async ({ user }) => {
  const page = await openWithVoice(user(PEOPLE.pupil, { path: null, permissions: ['microphone'] }));
  await page.evaluate(async () => {
    const voice = await (await fetch('/voice.webm')).blob();
    Object.defineProperty(BlobEvent.prototype, 'data', { value: voice });
    const { media, answerOf } = workbench;
    await media.startReocrd();
    const { url } = await answerOf(media.stopAndUploadRecord());
    media.playMedia(url);
    media.seekToMedia(2000);
  });
  await expect.poll(() => heardFrom(page)).toBe(2);
});
