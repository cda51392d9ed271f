import type { Page } from '@playwright/test';

export interface Figure {
  name: string;
  /** One value for each run. */
  values: number[];
  unit: string;
  /** The most that it should be. */
  aim?: number;
}

/** 1.6 Mbit/s down and 750 kbit/s up, in bytes, and 150 ms for each request. */
const SLOW_4G = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 93_750 };

/** Prints each figure's median and range beside its aim. A missed aim is marked but fails nothing: machines differ. */
export function report(title: string, figures: Figure[]): void {
  const round = (value: number) => Number(value.toPrecision(3));
  const lines = figures.map(({ name, values, unit, aim }) => {
    const middle = median(values);
    const range = values.length > 1 ? `${round(Math.min(...values))} to ${round(Math.max(...values))}` : '';
    const verdict = aim === undefined ? '' : `aim ${aim} ${unit}, ${middle <= aim ? 'met' : 'MISSED'}`;
    return `  ${name.padEnd(40)}${`${round(middle)} ${unit}`.padEnd(12)}${range.padEnd(18)}${verdict}`;
  });
  console.log(['', title, ...lines, ''].join('\n'));
}

/** Makes the page's processor four times slower. */
export async function slowProcessor(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
}

/** Puts the page on slow 4G. */
export async function slowNetwork(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Network.enable');
  await session.send('Network.emulateNetworkConditions', SLOW_4G);
}

/** Gives a reading of when the element next became visible. The page itself notes the frame, so the test adds no delay. */
export async function watchFor(page: Page, selector: string): Promise<() => Promise<number>> {
  const watch = await page.evaluateHandle((selector) => {
    const shown = new Promise<number>(function look(resolve) {
      const isVisible = document.querySelector(selector)?.checkVisibility({ opacityProperty: true });
      if (isVisible) resolve(performance.timeOrigin + performance.now());
      else requestAnimationFrame(() => look(resolve));
    });
    return { shown };
  }, selector);
  return () => watch.evaluate(({ shown }) => shown);
}

/** Gives a reading of when the page was next tapped. */
export async function watchTap(page: Page): Promise<() => Promise<number>> {
  await page.evaluate(() => addEventListener('click', () => performance.mark('tap'), { once: true, capture: true }));
  return () => page.evaluate(() => performance.timeOrigin + performance.getEntriesByName('tap').at(-1)!.startTime);
}

function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return (sorted[Math.floor(middle)] + sorted[Math.ceil(middle)]) / 2;
}
