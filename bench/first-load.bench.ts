/*
 * Measures how soon the app can be used on a slow network and processor, with an empty cache and
 * with a filled one. Every figure comes from visit, which opens a new tab in the given browser
 * context, so the context decides what is cached. A script in the page marks the moment when the
 * awaited element becomes visible, and visit reads that mark together with the sizes of the loads.
 */
import type { BrowserContext } from '@playwright/test';
import { PEOPLE, test } from '../e2e/support/fixtures';
import { report, slowNetwork, slowProcessor } from './measure';

const RUNS = 5;
const LOGIN_FIELD = 'input[placeholder="登录手机号"]';
const HOME_PAGE = 'ion-tabs .ion-page ion-content';
const GOODS_CARD = 'app-goods-card';

test.use({ appDir: 'dist/app/browser' });

test('first load', async ({ visitor }) => {
  const first = [];
  const second = [];
  for (let run = 0; run < RUNS; run++) {
    // A new context per run begins with an empty cache. The second visit stays in it and finds
    // what the first has left.
    const browser = (await visitor({ path: null })).context();
    first.push(await visit(browser, LOGIN_FIELD));
    second.push(await visit(browser, LOGIN_FIELD));
    await browser.close();
  }
  report('The login page of the production build, on slow 4G with a four times slower processor', [
    { name: 'first visit: usable after', values: first.map(({ seconds }) => seconds), unit: 's', aim: 2.4 },
    { name: 'first visit: received until then', values: first.map(({ kB }) => kB), unit: 'kB', aim: 155 },
    { name: 'first visit: received in all', values: first.map(({ allKB }) => allKB), unit: 'kB' },
    { name: 'second visit, new tab: usable after', values: second.map(({ seconds }) => seconds), unit: 's', aim: 1.3 },
    { name: 'second visit: received in all', values: second.map(({ allKB }) => allKB), unit: 'kB' },
  ]);
});

test('daily start', async ({ user }) => {
  const browser = (await user(PEOPLE.pupil, { path: null })).context();
  // Not counted: it fills the cache for the visits that follow.
  await visit(browser, HOME_PAGE);
  const values = [];
  for (let run = 0; run < RUNS; run++) values.push((await visit(browser, HOME_PAGE)).seconds);
  const [cards, coldCards] = [[] as number[], [] as number[]];
  for (let run = 0; run < RUNS; run++) {
    cards.push((await visit(browser, GOODS_CARD)).seconds);
    // A context of its own for each cold visit, taken in turn with the warm ones.
    coldCards.push((await visit((await user(PEOPLE.pupil, { path: null })).context(), GOODS_CARD)).seconds);
  }
  report('A logged-in user with a warm cache, in a new tab, on slow 4G with a four times slower processor', [
    { name: 'the home reacts after', values, unit: 's', aim: 1.5 },
    { name: 'its first cards are there after', values: cards, unit: 's', aim: 1.4 },
    { name: 'the same with an empty cache', values: coldCards, unit: 's' },
  ]);
});

/** Time and bytes until the page can be used, and all bytes until the network rests. A used tab would flatter. */
async function visit(browser: BrowserContext, usableSelector: string) {
  const page = await browser.newPage();
  // The script and both brakes have to be in place before the goto, or the start would go unmarked
  // or run at full speed.
  await page.addInitScript(markWhenVisible, usableSelector);
  await slowProcessor(page);
  await slowNetwork(page);
  await page.goto('/', { waitUntil: 'networkidle' });
  // The network may rest before the element is visible, so the mark is awaited separately.
  await page.waitForFunction(() => performance.getEntriesByName('usable').length);
  const figures = await page.evaluate(() => {
    const [{ startTime: usable }] = performance.getEntriesByName('usable');
    // The entry for the document itself is also a PerformanceResourceTiming, so the page's own
    // bytes are counted. A query for the type 'resource' would leave them out.
    const loads = performance.getEntries().filter((entry) => entry instanceof PerformanceResourceTiming);
    const kB = (some: PerformanceResourceTiming[]) => some.reduce((sum, load) => sum + load.transferSize, 0) / 1000;
    // A load still running when the page becomes usable counts only in the total: with the mark at
    // 1800 ms, one that ends at 1900 is left out of kB.
    return { seconds: usable / 1000, kB: kB(loads.filter((load) => load.responseEnd <= usable)), allKB: kB(loads) };
  });
  await page.close();
  return figures;
}

/** Runs in the page, so that the time holds no delay of the test's own. Ionic keeps a page transparent until it is ready. */
function markWhenVisible(selector: string): void {
  const look = () => {
    if (document.querySelector(selector)?.checkVisibility({ opacityProperty: true })) performance.mark('usable');
    else requestAnimationFrame(look);
  };
  look();
}
