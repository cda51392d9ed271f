import type { Page } from '@playwright/test';
import { test } from '../e2e/support/fixtures';
import { report, slowNetwork, slowProcessor } from './measure';

const RUNS = 5;
const USABLE = 'input[placeholder="登录手机号"], ion-title';

test.use({ appDir: 'dist/app/browser' });

test('first load', async ({ visitor }) => {
  const first = [];
  const second = [];
  for (let run = 0; run < RUNS; run++) {
    const page = await visitor({ path: null });
    await page.addInitScript(markWhenVisible, USABLE);
    await slowProcessor(page);
    const received = await slowNetwork(page);
    first.push(await visit(page, received));
    await page.goto('about:blank');
    second.push(await visit(page, received));
    await page.close();
  }
  report('The login page of the production build, on slow 4G with a four times slower processor', [
    { name: 'first visit: received', values: first.map(({ kB }) => kB), unit: 'kB', aim: 150 },
    { name: 'first visit: usable after', values: first.map(({ seconds }) => seconds), unit: 's', aim: 2.4 },
    { name: 'second visit: received', values: second.map(({ kB }) => kB), unit: 'kB' },
    { name: 'second visit: usable after', values: second.map(({ seconds }) => seconds), unit: 's', aim: 1.3 },
  ]);
});

/** The time until the page can be used, and all bytes until the network rests, also those that come after that. */
async function visit(page: Page, received: () => number): Promise<{ seconds: number; kB: number }> {
  const before = received();
  await page.goto('/', { waitUntil: 'networkidle' });
  const usable = await page.waitForFunction(() => performance.getEntriesByName('usable').at(0)?.startTime);
  return { seconds: Number(await usable.jsonValue()) / 1000, kB: (received() - before) / 1000 };
}

/** Runs in the page, so that the time holds no delay of the test's own. Ionic keeps a page transparent until it is ready. */
function markWhenVisible(selector: string): void {
  const look = () => {
    if (document.querySelector(selector)?.checkVisibility({ opacityProperty: true })) performance.mark('usable');
    else requestAnimationFrame(look);
  };
  look();
}
