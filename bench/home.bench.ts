import type { Page } from '@/records/api-response';
import type { GoodsInfo } from '@/records/goods';
import { PEOPLE, expect, test } from '../e2e/support/fixtures';
import { LABELS } from '../server/seeds/catalogue';
import { report, slowProcessor } from './measure';

const { pupil, teacher } = PEOPLE;
const CARDS = 200;
const RUNS = 3;
/** A brisk swipe, in pixels a second. */
const SPEED = 2000;

test.use({ appDir: 'dist/app/browser', serverEnv: { REVIEW_SECONDS: '1' } });

test('scrolling through the home', async ({ user, server }) => {
  const { labelCode, labelName } = LABELS.maths;
  const discover = (query: object) => server.ok<Page<GoodsInfo>>(pupil.id, 'POST /velko/goods/discover', query);
  const { rows } = await discover({ pageSize: 30 });
  for (let at = 0; at < CARDS; at++) {
    const { title, content, logo } = rows[at % rows.length];
    await server.ok(teacher.id, 'POST /velko/goods/save', { title, content, logo, labelCode });
  }
  await expect.poll(async () => (await discover({ labelCode })).total).toBeGreaterThan(CARDS);

  const rates = [];
  for (let run = 0; run < RUNS; run++) {
    const page = await user(pupil, { storage: { currentLabelName: labelName } });
    await expect(page.getByRole('article')).toHaveCount(10);
    await slowProcessor(page);
    rates.push(await page.locator('ion-content .inner-scroll').evaluate(scrollDown, { cards: CARDS, speed: SPEED }));
    await page.context().close();
  }
  report(`Scrolling through ${CARDS} cards on a slow processor: ${rates.map(Math.round).join(', ')} frames a second`, [
    { name: 'a frame takes', values: rates.map((rate) => 1000 / rate), unit: 'ms', aim: 18.2 },
  ]);
});

/** Runs in the page, while the pages load as they would under a finger. Answers the frames a second. */
async function scrollDown(area: Element, { cards, speed }: { cards: number; speed: number }): Promise<number> {
  const shown = document.getElementsByTagName('app-goods-card');
  const start = await new Promise(requestAnimationFrame);
  let [frames, last] = [0, start];
  for (; shown.length < cards; frames++) {
    const now = await new Promise(requestAnimationFrame);
    area.scrollBy(0, ((now - last) * speed) / 1000);
    last = now;
  }
  return (frames * 1000) / (last - start);
}
