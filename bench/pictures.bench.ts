import { writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { PEOPLE, test } from '../e2e/support/fixtures';
import { MEDIA_PAGE, control, uploadedPicture } from '../e2e/support/media-workbench';
import { report } from './measure';

const RUNS = 5;

test('preparing pictures', async ({ user }, testInfo) => {
  const path = testInfo.outputPath('photo.jpg');
  await writeFile(path, await photograph());
  const [whole, cropped]: Timing[][] = [[], []];
  let kB = 0;
  for (let run = 0; run < RUNS; run++) {
    const page = await user(PEOPLE.pupil, { path: null });
    await page.goto(MEDIA_PAGE, { waitUntil: 'networkidle' });
    whole.push(await untilSent(page, 'change', () => page.getByLabel('相册原图').setInputFiles(path)));
    const { url } = await uploadedPicture(page);
    kB = (await (await fetch(url)).blob()).size / 1000;
    await page.getByLabel('相册裁剪').setInputFiles(path);
    cropped.push(await untilSent(page, 'click', () => control(page, '裁剪').click()));
    await page.close();
  }
  report('A photograph of 12 megapixels', [
    { name: 'chosen: ready to send after', values: whole.map(({ ms }) => ms), unit: 'ms', aim: 1000 },
    { name: 'chosen: longest standstill', values: whole.map(({ standstill }) => standstill), unit: 'ms', aim: 100 },
    { name: 'chosen: sent', values: [kB], unit: 'kB' },
    { name: 'cut: ready to send after', values: cropped.map(({ ms }) => ms), unit: 'ms', aim: 1000 },
    { name: 'cut: longest standstill', values: cropped.map(({ standstill }) => standstill), unit: 'ms', aim: 100 },
  ]);
});

/** Grainy, so that it is as heavy as a camera's, and lying on its side as a phone stores it. */
function photograph(): Promise<Buffer> {
  const noise = { type: 'gaussian', mean: 160, sigma: 16 } as const;
  return sharp({ create: { width: 4000, height: 3000, channels: 3, background: 'grey', noise } })
    .withMetadata({ orientation: 6 })
    .jpeg({ quality: 90 })
    .toBuffer();
}

interface Timing {
  ms: number;
  standstill: number;
}

/** Times, inside the page, from the user's event to the request for an upload token. */
async function untilSent(page: Page, event: string, act: () => Promise<void>): Promise<Timing> {
  const watch = await page.evaluateHandle((event) => {
    const timing = new Promise<Timing>((resolve) => {
      const measure = () => {
        const start = performance.now();
        let [last, standstill] = [start, 0];
        const beat = () => {
          standstill = Math.max(standstill, performance.now() - last);
          last = performance.now();
        };
        const heart = setInterval(beat, 4);
        new PerformanceObserver((entries, observer) => {
          const request = entries.getEntries().find(({ name }) => name.includes('/getToken/'));
          if (!request) return;
          observer.disconnect();
          clearInterval(heart);
          beat();
          resolve({ ms: request.startTime - start, standstill });
        }).observe({ type: 'resource' });
      };
      addEventListener(event, measure, { capture: true, once: true });
    });
    return { timing };
  }, event);
  await act();
  return watch.evaluate(({ timing }) => timing);
}
