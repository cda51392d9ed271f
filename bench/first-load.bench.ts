import type { Page } from '@playwright/test';
import { test } from '../e2e/support/fixtures';
import { report, slowNetwork, slowProcessor } from './measure';

const RUNS = 5;
const USABLE = 'input[placeholder="登录手机号"]';

test.use({ appDir: 'dist/app/browser' });

test('first load', async ({ visitor }) => {
  const first = [];
  const second = [];
  for (let run = 0; run < RUNS; run++) {
    const page = await visitor({ path: null });
    await page.addInitScript(markWhenVisible, USABLE);
    await slowProcessor(page);
    await slowNetwork(page);
    first.push(await visit(page));
    await page.goto('about:blank');
    second.push(await visit(page));
    await page.close();
  }
  report('The login page of the production build, on slow 4G with a four times slower processor', [
    { name: 'first visit: usable after', values: first.map(({ seconds }) => seconds), unit: 's', aim: 2.4 },
    { name: 'first visit: received until then', values: first.map(({ kB }) => kB), unit: 'kB', aim: 150 },
    { name: 'first visit: received in all', values: first.map(({ allKB }) => allKB), unit: 'kB' },
    { name: 'second visit: usable after', values: second.map(({ seconds }) => seconds), unit: 's', aim: 1.3 },
    { name: 'second visit: received in all', values: second.map(({ allKB }) => allKB), unit: 'kB' },
  ]);
});

/** Time and bytes until the page can be used, and all bytes until the network rests. */
async function visit(page: Page) {
  await page.goto('/', { waitUntil: 'networkidle' });
  await page.waitForFunction(() => performance.getEntriesByName('usable').length);
  return page.evaluate(() => {
    const [{ startTime: usable }] = performance.getEntriesByName('usable');
    const loads = performance.getEntries().filter((entry) => entry instanceof PerformanceResourceTiming);
    const kB = (some: PerformanceResourceTiming[]) => some.reduce((sum, load) => sum + load.transferSize, 0) / 1000;
    return { seconds: usable / 1000, kB: kB(loads.filter((load) => load.responseEnd <= usable)), allKB: kB(loads) };
  });
}

/** Runs in the page, so that the time holds no delay of the test's own. Ionic keeps a page transparent until it is ready. */
function markWhenVisible(selector: string): void {
  const look = () => {
    if (document.querySelector(selector)?.checkVisibility({ opacityProperty: true })) performance.mark('usable');
    else requestAnimationFrame(look);
  };
  look();
}
