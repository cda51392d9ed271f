/*
 * Gives each row of the page and modal tables a test that opens the screen on one device after
 * another, waits for its content and checks its layout and accessibility. Where somebody is logged
 * in, the server then ends the login, and the test checks what the app leaves behind. The stops
 * say how to reach a screen. With `TOUR_FOLDER` set, the tour also covers the desktop and saves
 * screenshots.
 */
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { MODALS, PAGES } from '@/app.pages';
import type { ModalLink } from '@/services/core/page-link';
import type { Screen } from './support/devices';
import { PEOPLE, expect, expectRoute, test, topModal } from './support/fixtures';
import { accessibilityFindings, sidewaysOverflow, standStill } from './support/inspection';
import { leftoversOf, watchLeftovers } from './support/leftovers';
import type { LocalServer } from './support/local-server';
import { FURTHER_STOPS, STOPS, type Row, type Stop } from './support/tour-stops';

/** Set by `npm run tour`: where the screenshots go. */
const FOLDER = process.env['TOUR_FOLDER'];
const DEVICES: Screen[] = FOLDER ? ['phone', 'tablet', 'desktop'] : ['phone', 'tablet'];
const ROWS: Record<Row, ModalLink> = { ...PAGES, ...MODALS };

/**
 * Built from the tables and not from `STOPS`, so that a new screen without a stop fails a test
 * instead of being passed over.
 */
const ROW_STOPS = (Object.keys(ROWS) as Row[]).map((row) => ({ name: row, row, stop: STOPS[row] }));

for (const { name, row, stop } of [...ROW_STOPS, ...FURTHER_STOPS]) {
  test(`tour: ${name}`, async ({ server, user, visitor }) => {
    if (!stop) throw new Error(`The tour doesn't know "${row}". Give it a stop in e2e/support/tour-stops.ts.`);

    for (const device of DEVICES) {
      // With `path: null` the app doesn't load yet, so `watchLeftovers` is in place before its
      // first navigation.
      const options = { device, path: null, permissions: ['camera', 'microphone'], ...stop.visit };
      // A missing user means the pupil, but null means a visitor, so `??` would not do here.
      const person = stop.user === undefined ? PEOPLE.pupil : stop.user;
      const page = await (person ? user(person, options) : visitor(options));
      await watchLeftovers(page);
      const data = (typeof stop.data === 'function' ? await stop.data(server) : stop.data) ?? {};
      // A row such as settings is a page on the phone and a modal on the tablet. This also decides
      // where its content is looked for, even when the stop opens the screen itself.
      const isModal = row in MODALS || (device === 'tablet' && !!stop.modal);
      await (stop.open ? stop.open(page, server) : isModal ? openModal(page, row, data, stop) : go(page, row, data));

      const screen = isModal ? topModal(page) : page.locator('ion-app');
      const sign = typeof stop.shows === 'function' ? stop.shows(screen) : screen.getByText(stop.shows);
      // Pages that are covered can stay in the document, so hidden matches are dropped before the
      // first is taken.
      await expect(sign.filter({ visible: true }).first(), `content on a ${device}`).toBeVisible();
      await inspect(page, name, device);
      if (person) await expectCleanLogout(page, server, person);
      await page.context().close();
    }
  });
}

async function inspect(page: Page, name: string, device: Screen): Promise<void> {
  await standStill(page);
  if (FOLDER) await page.screenshot({ path: join(FOLDER, `${name}.${device}.png`) });
  // Content that arrives late may still fade in.
  const patience = { timeout: 45_000 };
  await expect.poll(() => sidewaysOverflow(page), { message: `overflow on a ${device}`, ...patience }).toEqual([]);
  await expect
    .poll(() => accessibilityFindings(page), { message: `accessibility on a ${device}`, ...patience })
    .toEqual([]);
}

/** A login can end under any screen: from another tab, or by its age. */
async function expectCleanLogout(page: Page, server: LocalServer, person: { id: string }): Promise<void> {
  await server.logOut(person.id);
  // Gives the app a request to be refused, whatever the screen itself would have asked for. `void`
  // keeps the subscription from being handed back to the test.
  await page.evaluate(() => void workbench.users.getMySpreadCode().subscribe());
  await expect(page.getByPlaceholder('登录手机号')).toBeVisible();
  await expect.poll(() => leftoversOf(page, person), { message: 'left after the logout' }).toEqual([]);
}

async function go(page: Page, row: Row, data: object): Promise<void> {
  // Each value becomes text, such as `isStu=true`, so the data of a page has to be flat.
  const query = new URLSearchParams(Object.entries(data).map(([name, value]) => [name, String(value)]));
  await page.goto(`/#/${PAGES[row as keyof typeof PAGES].path}?${query}`);
}

async function openModal(page: Page, row: Row, data: object, { modal = 'fullscreen-modal' }: Stop): Promise<void> {
  await page.goto('/');
  // Lets the redirect from the root finish first, so that the modal opens over a settled page.
  await expectRoute(page, /^\/(phone|pad)\//);
  await page.evaluate(([row, data, modal]) => void workbench.links.modal(row, data, modal), [
    row,
    data,
    modal,
  ] as const);
}
