/*
 * Measures how long a goods page takes to show its title and its cover when opened from the home
 * page. Each run uses a new browser and lets the home finish loading, so that its requests do not
 * compete with those of the goods page.
 */
import { PEOPLE, expect, expectRoute, test } from '../e2e/support/fixtures';
import { detailOf } from '../e2e/support/goods-detail';
import { GOODS } from '../server/seeds/goods-table';
import { report, watchFor } from './measure';

const RUNS = 9;

test.use({ appDir: 'dist/app/browser' });

test('goods detail', async ({ user }) => {
  const runs = [];
  for (let run = 0; run < RUNS; run++) {
    // A browser of its own, which has only what the home has fetched.
    const page = await user(PEOPLE.pupil);
    await expectRoute(page, '/phone/home');
    await page.waitForLoadState('networkidle');
    // Marks every element that loads from now on, which the watch for the cover relies on. Load
    // events do not bubble, hence the capturing.
    await page.evaluate(() =>
      document.addEventListener('load', ({ target }) => (target as Element).setAttribute('data-loaded', ''), true),
    );
    const titleShown = await watchFor(page, 'goods-view h1');
    const coverShown = await watchFor(page, 'app-picture-slide:first-of-type img[data-loaded]');
    // The address must lead to a place within the running app, as a full reload would drop the
    // listener set above.
    const opened = await page.evaluate((address) => {
      location.assign(address);
      return performance.timeOrigin + performance.now();
    }, detailOf(GOODS.service));
    runs.push({ title: (await titleShown()) - opened, cover: (await coverShown()) - opened });
    await expect(page.getByRole('heading', { name: GOODS.service.title })).toBeVisible();
    await page.context().close();
  }

  report('A goods, opened for the first time in the running app', [
    { name: 'opening → title', values: runs.map(({ title }) => title), unit: 'ms', aim: 200 },
    { name: 'opening → cover', values: runs.map(({ cover }) => cover), unit: 'ms', aim: 200 },
  ]);
});
