import type { Page } from '@playwright/test';
import { addPhoto, askButton, openAskSheet, tapInSheet } from '../e2e/support/asking';
import { expectOnline } from '../e2e/support/dispatch';
import { PEOPLE, test } from '../e2e/support/fixtures';
import { report, watchTap } from './measure';

const RUNS = 5;
const { pupil, teacher } = PEOPLE;

test.use({ appDir: 'dist/app/browser' });

// Each run has browsers of its own, which meet the room's code for the first time.
test('meeting in a lesson', async ({ user, server }) => {
  test.slow();
  const permissions = ['camera', 'microphone'];
  const values = [];
  for (let run = 0; run < RUNS; run++) {
    const pages = await Promise.all([user(pupil, { permissions }), user(teacher, { permissions, device: 'tablet' })]);
    const [asker, answerer] = pages;
    await expectOnline(server, pupil, teacher);
    await openAskSheet(asker);
    await tapInSheet(asker, '数学');
    await addPhoto(asker);
    const [asked] = await Promise.all([asker.waitForResponse('**/questions/ask'), askButton(asker).click()]);
    const { data: id } = await asked.json();
    await answerer.getByRole('img', { name: '题目' }).waitFor();
    const [tap, ...pictures] = await Promise.all([watchTap(answerer), ...pages.map(watchPicture)]);
    await answerer.getByRole('button', { name: '抢 答' }).click();
    values.push(Math.max(...(await Promise.all(pictures.map((shown) => shown())))) - (await tap()));
    await Promise.all(pages.map((page) => page.context().close()));
    await server.ok(pupil.id, 'POST /velko/questions/evaluate', { questionId: id, stars: 5, evaluateDesc: '{}' });
  }
  report('From the tap on 抢答, with 2500 ms of set delays, until both sides have the other’s', [
    { name: 'picture', values, unit: 'ms', aim: 2900 },
  ]);
});

/** Gives a reading of when the first frame from the other side was decoded. */
async function watchPicture(page: Page): Promise<() => Promise<number>> {
  const watch = await page.evaluateHandle(() => ({
    shown: new Promise<number>((resolve) => {
      const note = ({ target }: Event) =>
        (target as Element).closest('.pop-view') && resolve(performance.timeOrigin + performance.now());
      document.addEventListener('loadeddata', note, true);
    }),
  }));
  return () => watch.evaluate(({ shown }) => shown);
}
