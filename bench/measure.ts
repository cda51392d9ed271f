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

function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = (sorted.length - 1) / 2;
  return (sorted[Math.floor(middle)] + sorted[Math.ceil(middle)]) / 2;
}
