import type { Page, Route } from '@playwright/test';

type Address = Parameters<Page['route']>[0];
/** With `times` only so many requests meet the fault. */
type Extent = Parameters<Page['route']>[2];

export interface Fault {
  /** Settles once a request has met it. */
  met: Promise<void>;
  /** Ends it, and waits until what was held has been answered. */
  mend: () => Promise<void>;
}

/** The requests reach the server only when the line is mended: also those that the app has given up by then. */
export function holdRequests(page: Page, address: Address, extent?: Extent): Promise<Fault> {
  return weaken(page, address, extent, async (route, meet, mended) => {
    meet();
    await mended;
    const request = route.request();
    if (request.failure()) return void (await route.fetch());
    await route.continue();
    await request.response();
  });
}

/** The server does what it is asked for, but the connection breaks before its answer is through. */
export function loseAnswers(page: Page, address: Address, extent?: Extent): Promise<Fault> {
  return weaken(page, address, extent, async (route, meet) => {
    await route.fetch();
    await route.abort();
    meet();
  });
}

/** The requests fail at once, and the server never hears of them. */
export function dropRequests(page: Page, address: Address, extent?: Extent): Promise<Fault> {
  return weaken(page, address, extent, async (route, meet) => {
    await route.abort();
    meet();
  });
}

async function weaken(
  page: Page,
  address: Address,
  extent: Extent,
  act: (route: Route, meet: () => void, mended: Promise<void>) => Promise<void>,
): Promise<Fault> {
  const running: Promise<void>[] = [];
  let [meet, end] = [() => {}, () => {}];
  const met = new Promise<void>((resolve) => (meet = resolve));
  const mended = new Promise<void>((resolve) => (end = resolve));
  const handler = (route: Route) => void running.push(act(route, meet, mended));
  await page.route(address, handler, extent);
  return {
    met,
    mend: async () => {
      end();
      // Without its route a request that is still held would go on by itself.
      await Promise.all(running);
      await page.unroute(address, handler);
    },
  };
}
